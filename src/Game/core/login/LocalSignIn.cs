namespace Orvane.Game;

/// <summary>
/// Signs players in with the local service, which knows them without passwords. A device stays signed in as the same
/// player until that player signs out. If it is not signed in, and the service knows any players, a popup asks who
/// wants to play.
/// </summary>
public sealed class LocalSignIn : ISignIn, IAuthentication
{
    private const string PlayerChoice = "Prefabs/Base/UI/Common/popup_player_choice";
    private const int DeviceIsSignedIn = 0;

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
            SendRequest(SignInCalls.Current, "", vReply => FinishSignIn(vReply, answer));
        else
            SendRequest(SignInCalls.Leave, "", vReply => answer(vReply != null, ""));
    }

    public void SignIn(string identityToken, Action<AuthenticationResult> answer) =>
        SendRequest(SignInCalls.Verify, $"?strToken={Uri.EscapeDataString(identityToken)}", vReply =>
        {
            var strUserId = KQ_JSONCtrl.Get(vReply?["table0"]?[0], "User ID", "");
            Log.Mask(strUserId);
            var eStatus = strUserId == "" ? AuthenticationStatus.Faulted : AuthenticationStatus.Completed;
            answer(new(eStatus, strUserId));
        });

    // The user id is not stored in this class, so there is nothing to delete.
    public void SignOut() { }

    /// <summary>
    /// Reports the token if the device is signed in. Otherwise signs a player in first: a new one if the service knows
    /// nobody, or the one whom the popup returns.
    /// </summary>
    /// <param name="vReply">The reply to <see cref="SignInCalls.Current"/>, or null if the request has failed.</param>
    private static void FinishSignIn(JsonNode? vReply, Action<bool, string> onAnswer)
    {
        if (vReply == null)
        {
            onAnswer(false, "");
            return;
        }

        if (KQ_AccountCtrl.GetResultCode(vReply) == DeviceIsSignedIn)
        {
            ReportToken(vReply, onAnswer);
            return;
        }

        var vPlayers = vReply.Rows("table1");
        if (vPlayers.Count == 0)
        {
            SignInAs(SignInCalls.NewPlayer);
            return;
        }

        var vPopup = KQ_UIBase.a_vCurrentUI.OrNull()?.AddPopup<PlayerChoiceCtrl>(PlayerChoice);
        vPopup.OrNull()?.ShowPlayers(vPlayers, SignInAs);

        void SignInAs(long lPlayer) =>
            SendRequest(SignInCalls.Choose, $"?lPlayer={lPlayer}", vChosen => ReportToken(vChosen, onAnswer));
    }

    private static void ReportToken(JsonNode? vReply, Action<bool, string> onAnswer)
    {
        var strToken = KQ_JSONCtrl.Get(vReply?["table0"]?[0], "Token", "");
        Log.Mask(strToken);
        onAnswer(strToken != "", strToken);
    }

    /// <summary>
    /// Sends a request to the service. The callback gets the reply, or null after any kind of failure.
    /// </summary>
    private static void SendRequest(string strName, string strQuery, Action<JsonNode?> onAnswer)
    {
        KQ_AccountMGR.a_inst.Start(Send());

        IEnumerator Send()
        {
            var dicHeaders = new Dictionary<string, string> { [CallTable.DeviceHeader] = Device.Current.Id };
            var strAddress = $"{KQ_APICtrl.GetURL()}{strName}.html{strQuery}";
            using var vRequest = new KQ_WWW(strAddress, vHeader: dicHeaders);

            // Waits for the reply, and cancels the request if it takes too long.
            yield return KQ_APICtrl.CheckAlive(vRequest);

            // The callback may open a popup, which needs a screen.
            while (!KQ_UIBase.a_vCurrentUI.Exists())
                yield return null;

            onAnswer(ReadReply(strName, vRequest));
        }
    }

    /// <summary>
    /// Returns the reply to a request. Logs a warning and returns null if there is none or if it is not valid.
    /// </summary>
    private static JsonNode? ReadReply(string strName, KQ_WWW vRequest)
    {
        if (vRequest.a_bERROR)
        {
            Log.Warning($"{strName} at {KQ_APICtrl.GetURL()} failed: {vRequest.a_strError ?? "no answer in time"}");
            return null;
        }

        try
        {
            var vReply = vRequest.GetJSON();
            return KQ_AccountCtrl.IsValidReply(vReply, bERROR: false) ? vReply : null;
        }
        catch (InvalidDataException failure)
        {
            Log.Warning($"The reply to {strName} can't be read: {failure.Message}");
            return null;
        }
    }
}
