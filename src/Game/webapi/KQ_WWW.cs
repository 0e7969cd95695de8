using System.Net;
using System.Text;

namespace Orvane.Game;

/// <summary>One HTTP request and its result. Once released it counts as failed, without an error text.</summary>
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

    /// <summary>What the service has refused it with; none when the way there has failed.</summary>
    public HttpStatusCode? a_eRefusal =>
        m_vWWW?.ErrorStatus
            is HttpStatusCode.BadGateway
                or HttpStatusCode.GatewayTimeout
                or HttpStatusCode.RequestedRangeNotSatisfiable
            ? null
            : m_vWWW?.ErrorStatus;

    public string? a_strData => a_vBytes is { } vBytes ? Encoding.UTF8.GetString(vBytes) : null;

    public byte[]? a_vBytes => m_vWWW?.ResponseBody;

    public string? a_strURL => m_vWWW?.Address;

    public int a_iSize => a_vBytes?.Length ?? 0;

    public float a_fProgress => m_vWWW?.Progress ?? 0;

    /// <summary>The answer opened as a bundle; none when it is not one.</summary>
    public Bundle? a_vAssetBundle =>
        m_vWWW is { IsDone: true, Error: null } ? m_vBundle = m_vBundle.OrNull() ?? OpenBundle(m_vWWW) : null;

    public bool IsDone => m_vWWW?.IsDone ?? true;

    float IHasProgress.Progress => a_fProgress;

    public IEnumerator WaitForWWW()
    {
        yield return this;
    }

    /// <exception cref="InvalidDataException">The answer is malformed JSON.</exception>
    public JsonNode? GetJSON()
    {
        if (a_bERROR)
            return null;

        var vReply = JsonNode.Parse(a_strData);
        if (vReply == null)
        {
            // Such as the page on which a hotel's network wants its guests to sign in.
            var strText = string.Join(' ', a_strData!.Split(default(char[]), StringSplitOptions.RemoveEmptyEntries));
            Log.Warning(
                $"What {a_strURL!.Split('?')[0]} has answered is no reply: "
                    + $"\"{strText[..Math.Min(strText.Length, 100)]}\""
            );
        }

        return vReply;
    }

    public void Dispose()
    {
        m_vWWW?.Dispose();
        m_vWWW = null;
    }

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
