namespace Orvane.Scenarios;

public partial class Player
{
    private const int FramesToSignIn = 6000;

    public KQ_AccountCtrl Account => InGame(() => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl);

    /// <summary>True while the game waits for the reply to a web call of the account.</summary>
    public bool HasRunningCall => Account.m_bAPIProcess;

    /// <summary>Returns how much the player has of a resource, such as odin or arena keys.</summary>
    public long AmountOf(KQ_ResourceType type) => Account.GetResources(type);

    /// <summary>Number of times that <see cref="AcceptQuestionsUntil"/> had to press Retry.</summary>
    public int Retries { get; private set; }

    /// <summary>
    /// Goes to the character screen from wherever the game starts, even if it leads to the intro or the town first.
    /// </summary>
    public Player SignIn(string nickname = "Aldric")
    {
        AcceptQuestionsUntil(
            () => Scenes.Current == KQ_ResMGR.CharacterScene && IsAtRest() || ReturnToCharacterScreen(),
            nickname
        );
        return this;
    }

    /// <summary>Waits until the game has signed the player in by itself, and shows the next screen.</summary>
    public Player WaitForSignIn()
    {
        AcceptQuestionsUntil(() => ScenesSeen.SkipWhile(static scene => scene != KQ_ResMGR.LoginScene).Count() > 1);
        return this;
    }

    /// <summary>Selects the hero of a class on the character screen.</summary>
    public Player SelectHero(string hero)
    {
        WaitAndTap(hero);
        WaitFor(() => CanTap("start"));
        return this;
    }

    /// <summary>
    /// Presses the start button for a class, follows the game to the next scene, and returns to the character screen.
    /// </summary>
    public Player StartAndReturn(string hero)
    {
        SelectHero(hero).Tap("start");
        return SignIn();
    }

    /// <summary>Creates a hero through the real calls, without leaving the character screen for the intro.</summary>
    public Player CreateHero(string hero)
    {
        Account.ResetSlotIndex(SlotOf(hero));
        Run(Account.DoAPI_CREATE_CHAR(SlotOf(hero), KQ_InfluenceType.Deva, KQ_ElementType.Fire, onFinish: null));
        Run(Account.DoAPI_CREATE_CHAR_LOAD_DATA(null));
        AcceptQuestionsUntil(IsAtRest);
        return this;
    }

    /// <summary>Answers every question with yes until the goal is reached, as a patient player would.</summary>
    public void AcceptQuestionsUntil(Func<bool> goal, string nickname = "Aldric") =>
        WaitFor(() => goal() || AnswerQuestion(nickname), FramesToSignIn, what: "the end of the questions");

    /// <summary>Waits for the button with this caption, given by its text key, and taps it.</summary>
    public void TapButton(string buttonKey) => WaitAndTap(Text(buttonKey), FramesToAScene);

    /// <summary>True if this connection to a room or chat works.</summary>
    public bool IsConnectedTo(GROUP_TYPE session) => InGame(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.CanUSE(session));

    private static byte SlotOf(string hero) => (byte)Array.IndexOf(["burster", "saber", "blade"], hero);

    private string Text(string key) => InGame(() => Localization.Get(key));

    /// <summary>True if the character screen is ready for the player.</summary>
    private bool IsAtRest() => !KQ_ResMGR.a_inst.a_bIsSwitching && !Account.m_bAPIProcess && CanTap("start");

    /// <summary>Leaves the town or the intro, if the game has got there. Always returns false.</summary>
    private bool ReturnToCharacterScreen()
    {
        bool hasArrived =
            KQ_UIBase.a_vCurrentUI is KQ_UIBaseMMO || KQ_UIBase.a_vCurrentUI?.a_eUITYPE == KQ_UITYPE.StageUI;
        if (hasArrived && !KQ_ResMGR.a_inst.a_bIsSwitching && !Account.m_bAPIProcess)
            KQ_ResMGR.a_inst.LoadScene(KQ_ResMGR.CharacterScene);
        return false;
    }

    /// <summary>
    /// Enters the nickname, or clicks the first of these buttons that is on the screen. Always returns false, so that
    /// <see cref="AcceptQuestionsUntil"/> goes on.
    /// </summary>
    private bool AnswerQuestion(string nickname)
    {
        string retry = Text("text_key_ui_popup_retry");
        string[] buttons = [retry, Text("text_key_ui_continue"), "newPlayer", "enter", Text("text_key_ui_ok")];
        if (Find("popup_editbox")?.Find<TextField>() is { Text: "" })
        {
            Step();
            Type(nickname);
        }
        else if (Array.Find(buttons, CanTap) is { } button)
        {
            if (button == retry)
                Retries++;
            Tap(button);
        }

        return false;
    }
}
