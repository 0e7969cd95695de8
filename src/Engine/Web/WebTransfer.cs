using System.Net;

namespace Orvane.Engine;

/// <summary>
/// A web request that has been sent: POST if it has a body, otherwise GET. The address can also be that of a local
/// file. A coroutine can wait for the reply, which arrives at the start of a frame.
/// </summary>
public sealed class WebTransfer : IHasProgress, IDisposable
{
    private readonly CancellationTokenSource abort = new();
    private volatile float progress;

    /// <summary>Sends the request.</summary>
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
    /// Path of a file in which a large reply is kept while it arrives, or null. If the connection breaks, the next
    /// request with the same file only downloads the rest.
    /// </summary>
    public string? PartFile { get; }

    public bool IsDone { get; private set; }

    /// <summary>Received share of the reply, from 0 to 1. The transport sets it from another thread.</summary>
    public float Progress
    {
        get => progress;
        set => progress = value;
    }

    /// <summary>Why the request has failed, or null if it has not.</summary>
    public string? Error { get; private set; }

    /// <summary>
    /// HTTP status code with which the server has refused the request. Null if there was no reply, for example because
    /// the connection broke.
    /// </summary>
    public HttpStatusCode? ErrorStatus { get; private set; }

    /// <summary>The reply. Empty until it has arrived, and after a failure.</summary>
    public byte[] ResponseBody { get; private set; } = [];

    /// <summary>Cancels the request if there is no reply yet.</summary>
    public void Dispose()
    {
        if (!IsDone)
            abort.Cancel();
    }

    /// <summary>
    /// Returns the message of the exception and that of its innermost cause. The first one names the server, and the
    /// second one says what went wrong.
    /// </summary>
    private static string ReasonOf(Exception failure)
    {
        string cause = failure.GetBaseException().Message;
        return failure.Message.Contains(cause, StringComparison.Ordinal)
            ? failure.Message
            : $"{failure.Message} {cause}";
    }

    /// <summary>Waits for the reply on another thread, and passes it to the main thread.</summary>
    private async Task Run(Client client, WebTransport transport)
    {
        client.BeginBackgroundWork();
        try
        {
            byte[] reply = await transport(this, abort.Token).WaitAsync(abort.Token).ConfigureAwait(false);
            client.Post(() => Succeed(reply));
        }
        catch (Exception failure)
        {
            client.Post(() => Fail(failure));
        }

        client.EndBackgroundWork();
    }

    private void Succeed(byte[] reply)
    {
        ResponseBody = reply;
        Progress = 1;
        IsDone = true;
    }

    private void Fail(Exception failure)
    {
        Error = ReasonOf(failure);
        ErrorStatus = (failure as HttpRequestException)?.StatusCode;
        IsDone = true;
    }
}
