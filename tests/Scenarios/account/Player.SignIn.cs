namespace Orvane.Scenarios;

public partial class Player
{
    private const int FramesToSignIn = 6000;

    public KQ_AccountCtrl Account => Ask(() => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl);

    /// <summary>How often <see cref="Persist"/> has had to tap Retry.</summary>
    public int Retries { get; private set; }

    /// <summary>Goes from wherever the game starts to the character screen, as a new player or as the one this device remembers.</summary>
    public Player SignIn(string nickname = "Aldric")
    {
        Persist(() => Scenes.Current == KQ_ResMGR.CharacterScene && IsAtRest(), nickname);
        return this;
    }

    /// <summary>Taps the button of a class's card and stays with it until the screen is at rest again.</summary>
    public Player UseCard(string card)
    {
        WaitAndTap($"{card}/use");
        Persist(IsAtRest);
        return this;
    }

    /// <summary>Says yes to every question on the way, as a patient player would, until the goal is reached.</summary>
    public void Persist(Func<bool> goal, string nickname = "Aldric") =>
        WaitFor(() => goal() || AnswerQuestion(nickname), FramesToSignIn, what: "the end of the questions");

    public void TapButton(string buttonKey) => WaitAndTap(Text(buttonKey), FramesToAScene);

    public bool IsOnline(GROUP_TYPE session) => Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.CanUSE(session));

    private string Text(string key) => Ask(() => Localization.Get(key));

    private bool IsAtRest() =>
        !KQ_ResMGR.a_inst.a_bIsSwitching && !Account.m_bAPIProcess && IsOnline(GROUP_TYPE.GAME_ROOM) && CanTap("burster/use");

    private bool AnswerQuestion(string nickname)
    {
        string[] buttons = [Text("text_key_ui_popup_retry"), Text("text_key_ui_continue"), "newPlayer", "enter", Text("text_key_ui_ok")];
        if (Seek("popup_editbox")?.Find<TextField>() is { Text: "" })
        {
            Step();
            Type(nickname);
        }
        else if (Array.Find(buttons, CanTap) is { } button)
        {
            Retries += button == buttons[0] ? 1 : 0;
            Tap(button);
        }

        return false;
    }
}
