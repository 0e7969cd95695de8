namespace Orvane.Game;

/// <summary>
/// Asks the player to rate the game, once they have cleared a certain stage and are idle on the world map. They can
/// answer with now, later or never. After "later", the question can also appear in town.
/// </summary>
public class KQ_FeedbackMGR : KQ_Manager
{
    /// <summary>Value of the saved answer until the player has been asked.</summary>
    private const KQ_FeedbackFlag NotAskedYet = KQ_FeedbackFlag.DontTry;

    private const int HoursBeforeAskingAgain = 2;
    private const byte SlotCount = 3;

    [TextKey]
    private const string QuestionKey = "text_key_ui_feedback_msg";

    [TextKey]
    private const string LaterKey = "text_key_ui_feedback_afterwards";

    [TextKey]
    private const string NeverKey = "text_key_ui_feedback_donot";

    // When a player arrives, several popups open one after another, and some wait for the service. So the question
    // waits until nothing has happened for this time.
    private const float IdleSecondsBeforeAsking = 2;

    private bool m_bAskFlag = true;
    private float m_fIdleSeconds;

    public static KQ_FeedbackMGR a_inst => KQ_SingletonOBJ<KQ_FeedbackMGR>.a_inst;

    private static KQ_ResMGR Settings => KQ_ResMGR.a_inst;

    /// <summary>False while the question is open, and once the player has answered it for good.</summary>
    private bool MayStillAsk
    {
        get => m_bAskFlag;
        set => m_bAskFlag = value;
    }

    /// <summary>True if the player has cleared the stage after which the game asks.</summary>
    private static bool HasClearedStage => Settings.a_iFeedbackStageClear3_7 == 1;

    /// <summary>
    /// The town or the world map, if no popup is open there, the player can act and the game repeats no stage.
    /// </summary>
    private static KQ_UIBase? IdleScreen
    {
        get
        {
            var vScreen = CurrentScreen;
            if (vScreen is not { a_eUITYPE: KQ_UITYPE.SquareUI or KQ_UITYPE.StageUI, a_bShowsPopup: false })
                return null;

            return vScreen.EnableKeyINPUT() && !KQ_GameMGR.a_bConsecutivelyFlag ? vScreen : null;
        }
    }

    /// <summary>
    /// Called when the player arrives in town. If they have cleared the stage, but were not asked on the world map,
    /// they are never asked.
    /// </summary>
    public void CheckAlreadyClearUser()
    {
        var hasBeenAsked = Settings.a_eFeedbackFlag != NotAskedYet;
        if (hasBeenAsked || !HasAnyHeroClearedStage())
            return;

        Settings.a_iFeedbackStageClear3_7 = 1;
        SaveAnswer(KQ_FeedbackFlag.Complete);
    }

    private static bool HasAnyHeroClearedStage()
    {
        for (byte btSlot = 0; btSlot < SlotCount; btSlot++)
        {
            var vStage = Account.GetCharacterDB(btSlot)?.GetStageDB(KQ_Constant.m_iFeedbackShowStage);
            if (vStage is { IsCleared: true })
                return true;
        }

        return false;
    }

    /// <summary>Remembers that the player has cleared the stage after which the game asks, if it is this one.</summary>
    public static void NoteStageCleared(int iStageID)
    {
        if (iStageID != KQ_Constant.m_iFeedbackShowStage || HasClearedStage)
            return;

        Settings.a_iFeedbackStageClear3_7 = 1;
        Settings.SaveFeedbackRelation();
    }

    /// <summary>
    /// Asks the player to rate the game: now, later or never. Does nothing unless they are idle in town or on the map.
    /// </summary>
    public void DoAskFeedback()
    {
        if (IdleScreen.OrNull() is not { } vScreen)
            return;

        MayStillAsk = false;
        Callback?[][] vAnswers =
        [
            [CreateEventDelegate(this, nameof(DoFeedbackNow))],
            [CreateEventDelegate(this, nameof(DoAfterWordsFeedback))],
            [CreateEventDelegate(this, nameof(DoNotFeedback))],
        ];
        vScreen.MessageBox(
            KQ_MBType.ThreeButton,
            Localization.Get(QuestionKey),
            [m_strOkKEY, LaterKey, NeverKey],
            vAnswers
        );
    }

    /// <summary>Opens the game's page in the store.</summary>
    public void DoFeedbackNow()
    {
        SaveAnswer(KQ_FeedbackFlag.Complete);
        Device.Current.Browser.Open(KQ_ResMGR.a_strStoreURL);
    }

    public void DoAfterWordsFeedback()
    {
        MayStillAsk = true;
        Settings.a_dtFeedbackAfterWardsSec = Account.GetServerDateNow();
        SaveAnswer(KQ_FeedbackFlag.AfterWards);
    }

    public void DoNotFeedback() => SaveAnswer(KQ_FeedbackFlag.Complete);

    /// <summary>
    /// Asks the player to rate the game, as soon as they have been idle for long enough and have not answered yet.
    /// </summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        var bIsWaiting = HasClearedStage && MayStillAsk && IdleScreen != null;
        m_fIdleSeconds = bIsWaiting ? m_fIdleSeconds + Time.Delta : 0;
        if (m_fIdleSeconds < IdleSecondsBeforeAsking || Input.SecondsIdle < IdleSecondsBeforeAsking)
            return;

        switch (Settings.a_eFeedbackFlag)
        {
            case NotAskedYet:
                DoAskFeedback();
                break;
            case KQ_FeedbackFlag.AfterWards:
                if (HasWaitedLongEnough())
                    DoAskFeedback();
                break;
            default:
                MayStillAsk = false;
                break;
        }
    }

    /// <summary>
    /// True if the player answered "later" at least two hours ago. Whole days are not counted, so on the next days the
    /// game does not ask either in the two hours after that time of day.
    /// </summary>
    private static bool HasWaitedLongEnough()
    {
        var vWaited = Account.GetServerDateNow() - Settings.a_dtFeedbackAfterWardsSec;
        return Math.Abs(vWaited.Hours) >= HoursBeforeAskingAgain;
    }

    private static void SaveAnswer(KQ_FeedbackFlag eFlag)
    {
        Settings.a_eFeedbackFlag = eFlag;
        Settings.SaveFeedbackRelation();
    }
}
