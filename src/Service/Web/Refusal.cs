using System.Diagnostics.CodeAnalysis;

namespace Orvane.Service;

/// <summary>
/// Thrown by a handler to refuse a web call or room message. All changes of the handler are rolled back, and the client
/// of a web call gets the error code.
/// </summary>
/// <param name="result">The error code. Its meaning depends on the call.</param>
/// <param name="tables">
/// Adds tables to the reply. It runs after the changes have been rolled back, so it reads the values that are valid.
/// </param>
/// <param name="head">Further columns for the row with the error code.</param>
public sealed class Refusal(int result = Refusal.UnspecifiedReason, Action<Reply>? tables = null, ReplyRow? head = null)
    : Exception
{
    /// <summary>The error code if a call has no code for the reason.</summary>
    public const int UnspecifiedReason = -1;

    public int Result => result;

    public override string Message => BadRequestReason ?? $"Refused with {result}.";

    /// <summary>
    /// What is wrong with a request that the game would never send, or null if the refusal is a normal result.
    /// </summary>
    internal string? BadRequestReason { get; private init; }

    /// <summary>Refuses the call unless a condition is met.</summary>
    /// <param name="result">The error code.</param>
    public static void ThrowUnless([DoesNotReturnIf(false)] bool allowed, int result = UnspecifiedReason)
    {
        if (!allowed)
            throw new Refusal(result);
    }

    /// <summary>
    /// Creates a refusal for a malformed or unauthorised request. The client gets no error code but a general failure,
    /// and the reason is logged.
    /// </summary>
    public static Refusal BadRequest(string reason) => new() { BadRequestReason = reason };

    internal Reply ToReply()
    {
        if (BadRequestReason != null)
            return Reply.Failure();
        var reply = Reply.CreateWithResult(result, head);
        tables?.Invoke(reply);
        return reply;
    }
}
