using System.Net;

namespace Orvane.Engine;

/// <summary>
/// One request by address: a GET, a POST when it has a body, or a local file. Its outcome arrives at the start of a
/// frame.
/// </summary>
public sealed class WebTransfer : IHasProgress, IDisposable
{
    private readonly CancellationTokenSource abort = new();
    private volatile float progress;

    public WebTransfer(
        string address,
        byte[]? body = null,
        IEnumerable<KeyValuePair<string, string>>? headers = null,
        string? partFile = null
    )
    {
        Address = address;
        PartFile = partFile;
        Body = body;
        Headers = new Dictionary<string, string>(headers ?? []);
        _ = Run(Client.Current, Web.Transport);
    }

    public string Address { get; }

    public byte[]? Body { get; }

    public IReadOnlyDictionary<string, string> Headers { get; }

    /// <summary>
    /// Where a large answer is kept as it comes, so that a transfer that breaks off is gone on with by the next one of
    /// that file.
    /// </summary>
    public string? PartFile { get; }

    public bool IsDone { get; private set; }

    /// <summary>From 0 to 1. The transport raises it from its own thread.</summary>
    public float Progress
    {
        get => progress;
        set => progress = value;
    }

    /// <summary>Why it failed; null while it has not.</summary>
    public string? Error { get; private set; }

    /// <summary>What it has been refused with; null if no refusal has come, be it for a broken connection.</summary>
    public HttpStatusCode? ErrorStatus { get; private set; }

    /// <summary>Empty until it has succeeded.</summary>
    public byte[] ResponseBody { get; private set; } = [];

    /// <summary>Aborts it if it is still under way.</summary>
    public void Dispose()
    {
        if (!IsDone)
            abort.Cancel();
    }

    // The outer message tells who has refused, and the innermost why.
    private static string ReasonOf(Exception failure)
    {
        string cause = failure.GetBaseException().Message;
        return failure.Message.Contains(cause, StringComparison.Ordinal)
            ? failure.Message
            : $"{failure.Message} {cause}";
    }

    private async Task Run(Client client, WebTransport transport)
    {
        client.BeginBackgroundWork();
        try
        {
            byte[] answer = await transport(this, abort.Token).WaitAsync(abort.Token).ConfigureAwait(false);
            client.Post(() => (ResponseBody, Progress, IsDone) = (answer, 1, true));
        }
        catch (Exception failure)
        {
            client.Post(() =>
                (Error, ErrorStatus, IsDone) = (ReasonOf(failure), (failure as HttpRequestException)?.StatusCode, true)
            );
        }

        client.EndBackgroundWork();
    }
}
