namespace Orvane.Game;

/// <summary>The channel to the web service: one call at a time, each with a watchdog and a single retry.</summary>
public static class KQ_APICtrl
{
    public const string m_strDeviceKEY = CallTable.DeviceHeader;
    public const string m_strSerialKEY = CallTable.SequenceHeader;
    public const string m_strSaveKEY = CallTable.SaveHeader;
    public const float m_fAliveTime = 20;

    private const int Attempts = 2;

    /// <summary>The call in flight; <see cref="KQ_API.count"/> while the channel is idle.</summary>
    public static KQ_API a_eAPI => State.m_eAPI;

    /// <summary>What the next call carries as its sequence number.</summary>
    public static int a_iSerialAPI
    {
        get => State.m_iSerialAPI;
        set => State.m_iSerialAPI = value;
    }

    /// <summary>Sees every reply before its callback does.</summary>
    public static Action<KQ_API, JsonNode>? a_onReply
    {
        get => State.m_onReply;
        set => State.m_onReply = value;
    }

    private static Channel State => Client.State<Channel>();

    /// <summary>Goes back to the first address and takes the device's key.</summary>
    public static void InitURL()
    {
        State.m_strURL = Device.Current.Settings.ServiceAddress;
        State.m_strInstanceKEY = Device.Current.Id;
        Log.Mask(Device.Current.Id);
    }

    public static void SetURL(string? strURL) => State.m_strURL = strURL;

    public static string? GetURL() => State.m_strURL;

    /// <summary>Runs the call as a routine of the callback's target, which must be a component.</summary>
    public static void Exec(
        KQ_API eAPI,
        [CallbackArguments(typeof(JsonNode), typeof(bool), typeof(string))] Callback onFinish,
        params object?[] vPARAMs
    ) => ((Component?)onFinish.Target).OrNull()?.Start(ExecAPI(eAPI, onFinish, vPARAMs));

    /// <summary>
    /// The callback's first three values become the reply, the error flag and the error text. It runs while the channel
    /// is still taken; a malformed reply counts as an error. Free text among the values must already be escaped.
    /// </summary>
    public static IEnumerator ExecAPI(
        KQ_API eAPI,
        [CallbackArguments(typeof(JsonNode), typeof(bool), typeof(string))] Callback? onFinish,
        params object?[] vPARAMs
    )
    {
        var vChannel = State;
        string strURL = CallTable.Address(vChannel.m_strURL, eAPI, vPARAMs);
        CallValues.Check(eAPI, vPARAMs);
        while (vChannel.m_eAPI != KQ_API.count)
            yield return null;

        vChannel.Take(eAPI);
        try
        {
            yield return Send(vChannel, strURL);
            if (onFinish == null)
                yield break;

            while (!KQ_UIBase.a_vCurrentUI.Exists())
                yield return null;

            HandOver(eAPI, vChannel.m_vRequest!, onFinish);
        }
        finally
        {
            vChannel.Release();
        }
    }

    /// <summary>
    /// Releases a request that is still open after <see cref="m_fAliveTime"/> seconds, also while the game is paused.
    /// </summary>
    public static IEnumerator CheckAlive(KQ_WWW vWWW)
    {
        float fElapsed = 0;
        do
        {
            fElapsed += Time.UnscaledDelta;
            yield return null;
            if (vWWW.IsDone)
                yield break;
        } while (fElapsed < m_fAliveTime);

        vWWW.Dispose();
    }

    private static IEnumerator Send(Channel vChannel, string strURL)
    {
        for (int iAttempt = 1; iAttempt <= Attempts; iAttempt++)
        {
            vChannel.m_vRequest?.Dispose();
            var vWWW = vChannel.m_vRequest = new KQ_WWW(strURL, null, vChannel.m_dicHEADER);

            // The watchdog ends with the request either way, so it is also the wait for it.
            yield return CheckAlive(vWWW);
            if (!vWWW.a_bERROR)
            {
                vChannel.CountSuccess();
                yield break;
            }

            Log.Warning(
                $"Attempt {iAttempt} of {CallTable.NameOf(vChannel.m_eAPI)} at {vChannel.m_strURL} failed: "
                    + (vWWW.a_strError ?? "no answer in time")
            );
        }
    }

    private static void HandOver(KQ_API eAPI, KQ_WWW vWWW, Callback onFinish)
    {
        (JsonNode? vReply, bool bERROR, string? strError) = (null, vWWW.a_bERROR, vWWW.a_strError);
        try
        {
            vReply = vWWW.GetJSON();
        }
        catch (InvalidDataException failure)
        {
            Log.Warning($"The reply to {CallTable.NameOf(eAPI)} can't be read: {failure.Message}");
            (bERROR, strError) = (true, failure.Message);
        }

        if (vReply != null)
            a_onReply?.Invoke(eAPI, vReply);

        onFinish.SetValue(0, vReply);
        onFinish.SetValue(1, bERROR);
        onFinish.SetValue(2, strError);
        onFinish.Run();
    }

    private sealed class Channel
    {
        public readonly Dictionary<string, string> m_dicHEADER = [];
        public KQ_API m_eAPI = KQ_API.count;
        public int m_iSerialAPI;
        public string? m_strInstanceKEY;
        public string? m_strURL;
        public KQ_WWW? m_vRequest;
        public Action<KQ_API, JsonNode>? m_onReply;

        public void Take(KQ_API eAPI)
        {
            m_eAPI = eAPI;
            m_dicHEADER.TryAdd(m_strDeviceKEY, m_strInstanceKEY ?? Device.Current.Id);
            m_dicHEADER[m_strSerialKEY] = FieldText.Format(m_iSerialAPI);
            m_dicHEADER[m_strSaveKEY] = CallTable.IsMarkedForSaving(eAPI) ? "1" : "0";
        }

        public void CountSuccess()
        {
            if (CallTable.IsMarkedForSaving(m_eAPI))
                m_iSerialAPI = m_iSerialAPI == int.MaxValue ? 1 : m_iSerialAPI + 1;
        }

        public void Release()
        {
            m_vRequest?.Dispose();
            m_vRequest = null;
            m_eAPI = KQ_API.count;
        }
    }
}
