namespace Orvane.Game;

/// <summary>
/// Sends web calls to the service, one after another. A call that fails is sent a second time. If that fails too, its
/// callback gets the error.
/// </summary>
public static class KQ_APICtrl
{
    public const string m_strDeviceKEY = CallTable.DeviceHeader;
    public const string m_strSerialKEY = CallTable.SequenceHeader;
    public const string m_strSaveKEY = CallTable.SaveHeader;

    /// <summary>Seconds after which a request without a reply counts as failed.</summary>
    public const float m_fAliveTime = 20;

    private const int Attempts = 2;

    /// <summary>The call that is being sent, or <see cref="KQ_API.count"/> if there is none.</summary>
    public static KQ_API a_eAPI => State.m_eAPI;

    /// <summary>The sequence number of the next call. It increases after each call that saves something.</summary>
    public static int a_iSerialAPI
    {
        get => State.m_iSerialAPI;
        set => State.m_iSerialAPI = value;
    }

    /// <summary>Gets every reply before the callback of the call. Tests use it.</summary>
    public static Action<KQ_API, JsonNode>? a_onReply
    {
        get => State.m_onReply;
        set => State.m_onReply = value;
    }

    private static Channel State => Client.State<Channel>();

    /// <summary>Sets the address to that in the settings, and reads the id of the device.</summary>
    public static void InitURL()
    {
        State.m_strURL = Device.Current.Settings.ServiceAddress;
        State.m_strInstanceKEY = Device.Current.Id;
        Log.Mask(Device.Current.Id);
    }

    public static void SetURL(string? strURL) => State.m_strURL = strURL;

    public static string? GetURL() => State.m_strURL;

    /// <summary>Starts a call on the target of its callback, which must be a component.</summary>
    public static void Exec(
        KQ_API eAPI,
        [CallbackArguments(typeof(JsonNode), typeof(bool), typeof(string))] Callback onFinish,
        params object?[] vPARAMs
    ) => ((Component?)onFinish.Target).OrNull()?.Start(ExecAPI(eAPI, onFinish, vPARAMs));

    /// <summary>Sends a call as soon as no other one is running, and then runs the callback.</summary>
    /// <param name="onFinish">
    /// Its first three arguments become the reply, whether there was an error, and the error text. The next call starts
    /// only after it.
    /// </param>
    /// <param name="vPARAMs">The values of the call. Texts and JSON must already be escaped.</param>
    public static IEnumerator ExecAPI(
        KQ_API eAPI,
        [CallbackArguments(typeof(JsonNode), typeof(bool), typeof(string))] Callback? onFinish,
        params object?[] vPARAMs
    )
    {
        var vChannel = State;
        var strURL = CallTable.Address(vChannel.m_strURL, eAPI, vPARAMs);
        CallValues.Check(eAPI, vPARAMs);
        while (vChannel.m_eAPI != KQ_API.count)
            yield return null;

        vChannel.Begin(eAPI);
        try
        {
            yield return Send(vChannel, strURL);
            if (onFinish == null)
                yield break;

            // Callbacks may open popups, which need a screen.
            while (!KQ_UIBase.a_vCurrentUI.Exists())
                yield return null;

            RunCallback(eAPI, vChannel.m_vRequest!, onFinish);
        }
        finally
        {
            vChannel.End();
        }
    }

    /// <summary>
    /// Waits until a request has ended, but cancels it after <see cref="m_fAliveTime"/> seconds. A pause does not stop
    /// that time.
    /// </summary>
    public static IEnumerator CheckAlive(KQ_WWW vWWW)
    {
        float fElapsed = 0;
        do
        {
            fElapsed += Time.UnscaledDelta;
            yield return null;
        } while (!vWWW.IsDone && fElapsed < m_fAliveTime);

        var isTooLate = !vWWW.IsDone;
        if (isTooLate)
            vWWW.Dispose();
    }

    /// <summary>Sends a request, and once more if it fails.</summary>
    private static IEnumerator Send(Channel vChannel, string strURL)
    {
        for (var iAttempt = 1; iAttempt <= Attempts; iAttempt++)
        {
            vChannel.m_vRequest?.Dispose();
            var vRequest = new KQ_WWW(strURL, vHeader: vChannel.m_dicHEADER);
            vChannel.m_vRequest = vRequest;
            yield return CheckAlive(vRequest);
            if (!vRequest.a_bERROR)
            {
                vChannel.CountSuccess();
                yield break;
            }

            var strCall = CallTable.NameOf(vChannel.m_eAPI);
            var strReason = vRequest.a_strError ?? "no answer in time";
            Log.Warning($"Attempt {iAttempt} of {strCall} at {vChannel.m_strURL} failed: {strReason}");

            // The local service is back soon after a crash, and the player need not know about it.
            while (Device.Current.IsServiceRestarting())
                yield return null;
        }
    }

    /// <summary>
    /// Reads the reply and passes it to the callback. A reply that cannot be read counts as an error.
    /// </summary>
    private static void RunCallback(KQ_API eAPI, KQ_WWW vRequest, Callback onFinish)
    {
        JsonNode? vReply = null;
        var bERROR = vRequest.a_bERROR;
        var strError = vRequest.a_strError;
        try
        {
            vReply = vRequest.GetJSON();
        }
        catch (InvalidDataException failure)
        {
            Log.Warning($"The reply to {CallTable.NameOf(eAPI)} can't be read: {failure.Message}");
            bERROR = true;
            strError = failure.Message;
        }

        if (vReply != null)
            a_onReply?.Invoke(eAPI, vReply);

        // Every callback of a web call begins with these three arguments.
        onFinish.SetValue(0, vReply);
        onFinish.SetValue(1, bERROR);
        onFinish.SetValue(2, strError);
        onFinish.Run();
    }

    /// <summary>The address of the service, and the call that is being sent.</summary>
    private sealed class Channel
    {
        public readonly Dictionary<string, string> m_dicHEADER = [];
        public KQ_API m_eAPI = KQ_API.count;
        public int m_iSerialAPI;
        public string? m_strInstanceKEY;
        public string? m_strURL;
        public KQ_WWW? m_vRequest;
        public Action<KQ_API, JsonNode>? m_onReply;

        /// <summary>Sets the headers of a call. No other call can begin until <see cref="End"/>.</summary>
        public void Begin(KQ_API eAPI)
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

        public void End()
        {
            m_vRequest?.Dispose();
            m_vRequest = null;
            m_eAPI = KQ_API.count;
        }
    }
}
