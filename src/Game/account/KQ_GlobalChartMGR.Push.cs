namespace Orvane.Game;

// Tells the web service under which token it can send push messages to this device.
public partial class KQ_GlobalChartMGR
{
    public void InitFCM()
    {
        var vPush = Device.Current.Push;
        if (vPush.IsAvailable)
            ListenForTokens();
        else
            vPush.Repair(ListenForTokens);

        void ListenForTokens()
        {
            if (vPush.IsAvailable)
            {
                // Every sign-in comes by here, and a token is to be sent once.
                vPush.TokenReceived -= OnTokenReceived;
                vPush.TokenReceived += OnTokenReceived;
            }
        }
    }

    public void OnTokenReceived(string strToken) => ExecAPI_FCM_TOKEN(strToken);

    public void ExecAPI_FCM_TOKEN(string? strToken)
    {
        if (string.IsNullOrEmpty(strToken))
            return;

        var strRegistration = Uri.EscapeDataString($"{KQ_AccountCtrl.a_btPlatformID:D3}{strToken}");
        Start(
            KQ_APICtrl.ExecAPI(
                KQ_API.kq_fcm,
                null,
                a_vAccountCtrl.a_lSerialNO,
                strRegistration,
                (int)Device.Current.Language
            )
        );
    }
}
