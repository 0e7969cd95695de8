using System.Net;
using System.Text;

namespace Orvane.Game;

/// <summary>
/// An HTTP request and its reply. After <see cref="Dispose"/>, it counts as failed without an error text.
/// </summary>
public sealed class KQ_WWW(
    string strURL,
    byte[]? vPostData = null,
    IReadOnlyDictionary<string, string>? vHeader = null,
    string? strPartFile = null
) : IDownload, IHasProgress, IDisposable
{
    private WebTransfer? m_vWWW = new(strURL, vPostData, vHeader, strPartFile);
    private Bundle? m_vBundle;

    public bool a_bERROR => m_vWWW == null || m_vWWW.Error != null;

    public string? a_strError => m_vWWW?.Error;

    /// <summary>
    /// The status with which the service has refused the request. Null if the request has not failed, or has not
    /// reached the service.
    /// </summary>
    public HttpStatusCode? a_eRefusal
    {
        get
        {
            var eStatus = m_vWWW?.ErrorStatus;
            var bIsConnectionProblem =
                eStatus
                is HttpStatusCode.BadGateway
                    or HttpStatusCode.GatewayTimeout
                    or HttpStatusCode.RequestedRangeNotSatisfiable;
            return bIsConnectionProblem ? null : eStatus;
        }
    }

    public string? a_strData => a_vBytes is { } vBytes ? Encoding.UTF8.GetString(vBytes) : null;

    public byte[]? a_vBytes => m_vWWW?.ResponseBody;

    public string? a_strURL => m_vWWW?.Address;

    public int a_iSize => a_vBytes?.Length ?? 0;

    public float a_fProgress => m_vWWW?.Progress ?? 0;

    /// <summary>The reply as an asset bundle, or null if it is none.</summary>
    public Bundle? a_vAssetBundle
    {
        get
        {
            if (m_vWWW is not { IsDone: true, Error: null })
                return null;

            m_vBundle = m_vBundle.OrNull() ?? OpenBundle(m_vWWW);
            return m_vBundle;
        }
    }

    public bool IsDone => m_vWWW?.IsDone ?? true;

    float IHasProgress.Progress => a_fProgress;

    public IEnumerator WaitForWWW()
    {
        yield return this;
    }

    /// <summary>
    /// Returns the reply as JSON. Returns null if the request has failed, or if the reply is something else.
    /// </summary>
    /// <exception cref="InvalidDataException">The reply is JSON with errors.</exception>
    public JsonNode? GetJSON()
    {
        if (a_bERROR)
            return null;

        var vReply = JsonNode.Parse(a_strData);
        if (vReply == null)
            LogUnexpectedReply();

        return vReply;
    }

    public void Dispose()
    {
        m_vWWW?.Dispose();
        m_vWWW = null;
    }

    /// <summary>
    /// Logs the beginning of a reply that is no JSON. In a hotel, for example, the network may reply with its login
    /// page.
    /// </summary>
    private void LogUnexpectedReply()
    {
        var strWords = a_strData!.Split(default(char[]), StringSplitOptions.RemoveEmptyEntries);
        var strText = string.Join(' ', strWords);
        var strBeginning = strText[..Math.Min(strText.Length, 100)];
        var strAddress = a_strURL!.Split('?')[0];
        Log.Warning($"What {strAddress} has answered is no reply: \"{strBeginning}\"");
    }

    /// <summary>Opens the reply as an asset bundle. Logs a warning and returns null if it is none.</summary>
    private static Bundle? OpenBundle(WebTransfer vTransfer)
    {
        try
        {
            return Bundle.FromBytes(Path.GetFileName(vTransfer.Address), vTransfer.ResponseBody);
        }
        catch (InvalidDataException failure)
        {
            Log.Warning($"{vTransfer.Address} is no bundle: {failure.Message}");
            return null;
        }
    }
}
