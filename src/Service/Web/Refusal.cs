using System.Diagnostics.CodeAnalysis;

namespace Orvane.Service;

/// <summary>
/// The one way to say no: whatever the handler has changed is undone, and the client gets this result.
/// </summary>
/// <param name="tables">Adds what the refusal carries. It runs after the undoing, so it reads what holds.</param>
public sealed class Refusal(int result = Refusal.UnspecifiedReason, Action<Reply>? tables = null, ReplyRow? head = null)
    : Exception
{
    /// <summary>The result of a refusal that has no code of its own.</summary>
    public const int UnspecifiedReason = -1;

    public int Result => result;

    public override string Message => Complaint ?? $"Refused with {result}.";

    /// <summary>What is wrong with a request that the game would never send.</summary>
    internal string? Complaint { get; private init; }

    public static void ThrowUnless([DoesNotReturnIf(false)] bool allowed, int result = UnspecifiedReason)
    {
        if (!allowed)
            throw new Refusal(result);
    }

    /// <summary>For a malformed or unauthorised request: it fails as a whole, and the log says why.</summary>
    public static Refusal BadRequest(string complaint) => new() { Complaint = complaint };

    internal Reply ToReply()
    {
        if (Complaint != null)
            return Reply.Failure();
        var reply = Reply.CreateWithResult(result, head);
        tables?.Invoke(reply);
        return reply;
    }
}
