namespace Orvane.Game;

/// <summary>Asks a player who has come far enough to rate the game: now, later or never.</summary>
public class KQ_FeedbackMGR : KQ_Manager
{
    private const int HoursBeforeAskingAgain = 2;
    private const byte SlotCount = 3;

    [TextKey]
    private const string QuestionKey = "text_key_ui_feedback_msg";

    [TextKey]
    private const string LaterKey = "text_key_ui_feedback_afterwards";

    [TextKey]
    private const string NeverKey = "text_key_ui_feedback_donot";

    // On arrival one thing after another is shown, and some of them the service has to send first. Whoever is about
    // something is not asked.
    private const float SecondsOfCalm = 2;

    private bool m_bAskFlag = true;
    private float m_fCalm;

    public static KQ_FeedbackMGR a_inst => KQ_SingletonOBJ<KQ_FeedbackMGR>.a_inst;

    private static KQ_ResMGR Stored => KQ_ResMGR.a_inst;

    /// <summary>The town with nothing open over it. On the world map a player is on his way into a fight.</summary>
    private static KQ_UIBase? IdleScreen =>
        CurrentScreen is { a_eUITYPE: KQ_UITYPE.SquareUI, a_bShowsPopup: false } vScreen && vScreen.EnableKeyINPUT()
            ? vScreen
            : null;

    /// <summary>A player who cleared the stage before this device knew of it is never asked.</summary>
    public void CheckAlreadyClearUser()
    {
        if (Stored.a_iFeedbackStageClear3_7 == 1)
            return;

        for (byte btSlot = 0; btSlot < SlotCount && Stored.a_eFeedbackFlag == KQ_FeedbackFlag.DontTry; btSlot++)
        {
            if (
                Account.GetCharacterDB(btSlot)?.GetStageDB(KQ_Constant.m_iFeedbackShowStage)?.a_eResult
                <= KQ_StageResult.NotBad
            )
            {
                Stored.a_iFeedbackStageClear3_7 = 1;
                Remember(KQ_FeedbackFlag.Complete);
            }
        }
    }

    /// <summary>The stage that has been cleared may be the one that the question waits for.</summary>
    public static void NoteClear(int iStageID)
    {
        if (iStageID != KQ_Constant.m_iFeedbackShowStage || Stored.a_iFeedbackStageClear3_7 == 1)
            return;

        Stored.a_iFeedbackStageClear3_7 = 1;
        Stored.SaveFeedbackRelation();
    }

    public void DoAskFeedback()
    {
        if (IdleScreen.OrNull() is not { } vScreen)
            return;

        m_bAskFlag = false;
        Callback?[][] vAnswers =
        [
            [CreateEventDelegate(this, nameof(DoFeedbackNow))],
            [CreateEventDelegate(this, nameof(DoAfterWordsFeedback))],
            [CreateEventDelegate(this, nameof(DoNotFeedback))],
        ];
        vScreen
            .MessageBox(
                KQ_MBType.ThreeButton,
                Localization.Get(QuestionKey),
                [m_strOkKEY, LaterKey, NeverKey],
                vAnswers,
                bTimer: true
            )
            .OrNull()
            ?.Add<MisclickGuard>();
    }

    public void DoFeedbackNow()
    {
        Remember(KQ_FeedbackFlag.Complete);
        Device.Current.Browser.Open(KQ_ResMGR.a_strStoreURL);
    }

    public void DoAfterWordsFeedback()
    {
        m_bAskFlag = true;
        Stored.a_dtFeedbackAfterWardsSec = Account.GetServerDateNow();
        Remember(KQ_FeedbackFlag.AfterWards);
    }

    public void DoNotFeedback() => Remember(KQ_FeedbackFlag.Complete);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Stored.a_iFeedbackStageClear3_7 != 1)
        {
            // Another player may have signed in since, whom nobody has asked yet.
            m_bAskFlag = true;
            return;
        }

        m_fCalm = m_bAskFlag && IdleScreen != null ? m_fCalm + Time.Delta : 0;
        if (Math.Min(m_fCalm, Input.SecondsIdle) < SecondsOfCalm)
            return;

        switch (Stored.a_eFeedbackFlag)
        {
            case KQ_FeedbackFlag.DontTry:
            case KQ_FeedbackFlag.AfterWards when HasWaited():
                DoAskFeedback();
                break;
            case not KQ_FeedbackFlag.AfterWards:
                m_bAskFlag = false;
                break;
        }
    }

    /// <summary>
    /// Whole days do not count: for two hours from the time of day of the answer the player is left alone.
    /// </summary>
    private static bool HasWaited() =>
        Math.Abs((Account.GetServerDateNow() - Stored.a_dtFeedbackAfterWardsSec).Hours) >= HoursBeforeAskingAgain;

    private static void Remember(KQ_FeedbackFlag eFlag)
    {
        Stored.a_eFeedbackFlag = eFlag;
        Stored.SaveFeedbackRelation();
    }
}
