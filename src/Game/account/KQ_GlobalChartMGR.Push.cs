namespace Orvane.Game;

// Push messages: tells the service the token that it needs to send them to this device.
public partial class KQ_GlobalChartMGR
{
    /// <summary>Begins to listen for tokens. Tries to repair the push service if the device has none.</summary>
    public void InitFCM()
    {
        var vPush = Device.Current.Push;
        if (vPush.IsAvailable)
            ListenForTokens();
        else
            vPush.Repair(ListenForTokens);
    }

    public void OnTokenReceived(string strToken) => ExecAPI_FCM_TOKEN(strToken);

    /// <summary>
    /// Sends the token with which this device gets push notifications to the service, with the platform and the
    /// language.
    /// </summary>
    public void ExecAPI_FCM_TOKEN(string? strToken)
    {
        if (string.IsNullOrEmpty(strToken))
            return;

        var strRegistration = Uri.EscapeDataString($"{KQ_AccountCtrl.a_btPlatformID:D3}{strToken}");
        var vCall = KQ_APICtrl.ExecAPI(
            KQ_API.kq_fcm,
            onFinish: null,
            a_vAccountCtrl.a_lSerialNO,
            strRegistration,
            (int)Device.Current.Language
        );
        Start(vCall);
    }

    private void ListenForTokens()
    {
        var vPush = Device.Current.Push;
        if (!vPush.IsAvailable)
            return;

        // This runs at each login. Without removing the old listener, each token would be sent several times.
        vPush.TokenReceived -= OnTokenReceived;
        vPush.TokenReceived += OnTokenReceived;
    }
}
