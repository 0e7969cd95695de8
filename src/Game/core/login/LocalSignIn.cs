namespace Orvane.Game;

/// <summary>
/// Signs in with the service on this machine, which knows its players without passwords. A device stays signed in as
/// one of them until it signs out; one that is not signed in is asked who plays, if there is anybody to choose from.
/// </summary>
public sealed class LocalSignIn : ISignIn, IAuthentication
{
    private const string PlayerChoice = "Prefabs/Base/UI/Common/popup_player_choice";

    public bool IsAvailable => true;

    public static void Install(Device device)
    {
        var vSignIn = new LocalSignIn();
        device.SignIn = vSignIn;
        device.Authentication = vSignIn;
    }

    public void Repair(Action ended) => ended();

    public void Execute(string clientId, SignInCommand command, Action<bool, string> answer)
    {
        if (command == SignInCommand.SignIn)
            Call(SignInCalls.Current, "", vReply => Identify(vReply, answer));
        else
            Call(SignInCalls.Leave, "", vReply => answer(vReply != null, ""));
    }

    public void SignIn(string identityToken, Action<AuthenticationResult> answer) =>
        Call(SignInCalls.Verify, $"?strToken={Uri.EscapeDataString(identityToken)}", vReply =>
        {
            var strUserId = KQ_JSONCtrl.Get(vReply?["table0"]?[0], "User ID", "");
            Log.Mask(strUserId);
            answer(new(strUserId == "" ? AuthenticationStatus.Faulted : AuthenticationStatus.Completed, strUserId));
        });

    // The user id is not kept here, so there is nothing to forget.
    public void SignOut() { }

    private static void Identify(JsonNode? vReply, Action<bool, string> onAnswer)
    {
        if (vReply == null || KQ_AccountCtrl.GetResultCode(vReply) == 0)
            HandOverToken(vReply, onAnswer);
        else if (vReply.Rows("table1") is not { Count: > 0 } vPlayers)
            Choose(SignInCalls.NewPlayer);
        else
            KQ_UIBase.a_vCurrentUI.OrNull()?.AddPopup<PlayerChoiceCtrl>(PlayerChoice).OrNull()?.Offer(vPlayers, Choose);

        void Choose(long lPlayer) =>
            Call(SignInCalls.Choose, $"?lPlayer={lPlayer}", vChosen => HandOverToken(vChosen, onAnswer));
    }

    private static void HandOverToken(JsonNode? vReply, Action<bool, string> onAnswer)
    {
        var strToken = KQ_JSONCtrl.Get(vReply?["table0"]?[0], "Token", "");
        Log.Mask(strToken);
        onAnswer(strToken != "", strToken);
    }

    /// <summary>The reply is null for every kind of failure.</summary>
    private static void Call(string strName, string strQuery, Action<JsonNode?> onAnswer)
    {
        KQ_AccountMGR.a_inst.Start(Send());

        IEnumerator Send()
        {
            var dicHeaders = new Dictionary<string, string> { [CallTable.DeviceHeader] = Device.Current.Id };
            using var vRequest = new KQ_WWW($"{KQ_APICtrl.GetURL()}{strName}.html{strQuery}", null, dicHeaders);
            yield return KQ_APICtrl.CheckAlive(vRequest);
            while (!KQ_UIBase.a_vCurrentUI.Exists())
                yield return null;

            onAnswer(Read(strName, vRequest));
        }
    }

    private static JsonNode? Read(string strName, KQ_WWW vRequest)
    {
        try
        {
            if (vRequest.a_bERROR)
                Log.Warning($"{strName} at {KQ_APICtrl.GetURL()} failed: {vRequest.a_strError ?? "no answer in time"}");
            return vRequest.GetJSON() is { } vReply && KQ_AccountCtrl.IsValidReply(vReply, false) ? vReply : null;
        }
        catch (InvalidDataException failure)
        {
            Log.Warning($"The reply to {strName} can't be read: {failure.Message}");
            return null;
        }
    }
}
