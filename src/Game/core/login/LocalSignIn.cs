namespace Orvane.Game;

/// <summary>
/// Signs in with the service on this machine, which knows its players without passwords. A device stays signed in as one of
/// them until it signs out; one that is not signed in is asked who plays, if there is anybody to choose from.
/// </summary>
public sealed class LocalSignIn : ISignIn, IAuthentication
{
    private const string PlayerChoice = "Prefabs/Base/UI/Common/popup_player_choice";

    public bool IsAvailable => true;

    public static void Install(Device device)
    {
        var signIn = new LocalSignIn();
        device.SignIn = signIn;
        device.Authentication = signIn;
    }

    public void Repair(Action ended) => ended();

    public void Execute(string clientId, SignInCommand command, Action<bool, string> answer)
    {
        if (command == SignInCommand.SignIn)
            Call(SignInCalls.Current, "", reply => Identify(reply, answer));
        else
            Call(SignInCalls.Leave, "", reply => answer(reply != null, ""));
    }

    public void SignIn(string identityToken, Action<AuthenticationResult> answer) =>
        Call(SignInCalls.Verify, $"?strToken={Uri.EscapeDataString(identityToken)}", reply =>
        {
            var userId = KQ_JSONCtrl.Get(reply?["table0"]?[0], "User ID", "");
            Log.Mask(userId);
            answer(new(userId == "" ? AuthenticationStatus.Faulted : AuthenticationStatus.Completed, userId));
        });

    // The user id is not kept here, so there is nothing to forget.
    public void SignOut()
    {
    }

    private static void Identify(JsonNode? reply, Action<bool, string> answer)
    {
        if (reply == null || KQ_AccountCtrl.ResultOf(reply) == 0)
            HandOverToken(reply, answer);
        else if (reply.Rows("table1") is not { Count: > 0 } players)
            Choose(SignInCalls.NewPlayer);
        else
            KQ_UIBase.a_vCurrentUI.OrNone()?.AddPopup<PlayerChoiceCtrl>(PlayerChoice).OrNone()?.Offer(players, Choose);

        void Choose(long player) => Call(SignInCalls.Choose, $"?lPlayer={player}", chosen => HandOverToken(chosen, answer));
    }

    private static void HandOverToken(JsonNode? reply, Action<bool, string> answer)
    {
        var token = KQ_JSONCtrl.Get(reply?["table0"]?[0], "Token", "");
        Log.Mask(token);
        answer(token != "", token);
    }

    /// <summary>The reply is null for every kind of failure.</summary>
    private static void Call(string name, string query, Action<JsonNode?> answer)
    {
        KQ_AccountMGR.a_inst.Start(Send());

        IEnumerator Send()
        {
            var headers = new Dictionary<string, string> { [CallTable.DeviceHeader] = Device.Current.Id };
            using var request = new KQ_WWW($"{KQ_APICtrl.GetURL()}{name}.html{query}", null, headers);
            yield return KQ_APICtrl.CheckAlive(request);
            while (!KQ_UIBase.a_vCurrentUI.Exists())
                yield return null;

            answer(Read(name, request));
        }
    }

    private static JsonNode? Read(string name, KQ_WWW request)
    {
        try
        {
            return request.GetJSON() is { } reply && KQ_AccountCtrl.IsGoodEnvelope(reply, false) ? reply : null;
        }
        catch (InvalidDataException failure)
        {
            Log.Warning($"The reply to {name} can't be read: {failure.Message}");
            return null;
        }
    }
}
