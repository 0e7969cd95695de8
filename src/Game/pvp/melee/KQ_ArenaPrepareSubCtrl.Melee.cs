namespace Orvane.Game;

// The menu's part for the melee, the free fight and the reward box.
public partial class KQ_ArenaPrepareSubCtrl
{
    [TextKey]
    private const string m_strMeleeInfoKEY = "text_key_url_melee_explanation";

    [Needed]
    public LocalizedLabel m_vMeleeTitleLocalize = null!;

    [Needed]
    public Label m_vMeleeLeagueValue = null!,
        m_vMeleeRewardPoint = null!,
        m_vMeleeNoticeText = null!;

    [Needed]
    public ProgressBar m_vMeleeProgressBar = null!;

    /// <summary>Shown when the player can open the reward box.</summary>
    [Needed]
    public SceneObject m_vMeleeReward = null!;

    /// <summary>[0] normal button, [1] button while a free fight is about to begin.</summary>
    [Needed]
    public SceneObject[] m_vMeleeButtons = [];

    /// <summary>Effect on the button while a free fight is running.</summary>
    [Needed]
    public SceneObject m_vFreeFightButtonEffect = null!;

    /// <summary>The popup with the times of the free fights.</summary>
    private SceneObject? m_vMeleeSchedule;

    /// <summary>Says that a free fight is running, or when the next one begins.</summary>
    public static void ShowMeleeTime(Label vLabel)
    {
        if (KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.start)
        {
            vLabel.SetFormat("text_key_ui_melee_playing");
            return;
        }

        var vScreen = CurrentScreen;
        if (vScreen != null && vScreen.GetBattleSchedule(KQ_BattleScheduleType.melee, out var dtStart, out _))
            vLabel.SetFormat("text_key_ui_freefight_open_timer", TextFormatter.TimeOfDay(dtStart));
    }

    /// <summary>
    /// Shows on the button whether it leads to the melee or to a free fight. A free fight takes the melee's place at
    /// certain hours.
    /// </summary>
    public void ResetMeleeButon(KQ_FreeFightStatusType eStatus)
    {
        const int NormalButton = 0;
        const int ButtonBeforeFreeFight = 1;

        bool bIsMelee = eStatus == KQ_FreeFightStatusType.normal;
        string strTitleKey = bIsMelee ? "text_key_ui_melee_field" : "text_key_ui_melee_instance_field";
        ResetLocalizeKEY(m_vMeleeTitleLocalize, strTitleKey);

        bool bFreeFightBeginsSoon = eStatus == KQ_FreeFightStatusType.ready;
        m_vMeleeButtons.ShowOnly(bFreeFightBeginsSoon ? ButtonBeforeFreeFight : NormalButton);

        bool bFreeFightIsRunning = eStatus == KQ_FreeFightStatusType.start;
        m_vFreeFightButtonEffect.SetActive(bFreeFightIsRunning);

        ShowMeleeTime(m_vMeleeNoticeText);
        var vRewards = a_vArenaRewardInfoCtrl.OrNull();
        if (vRewards != null)
            ShowMeleeTime(vRewards.m_vMeleeTimeLabel);
    }

    /// <summary>Shows the leagues of the hero's free fight, and the melee points.</summary>
    public void ResetMeleeData(KQ_ArenaLeagueType eMin, KQ_ArenaLeagueType eMax, int iPoints)
    {
        KQ_MeleeLeague.Show(m_vMeleeLeagueValue, "text_key_ui_melee_current_section", eMin, eMax);
        ResetMeleeRewardPoint(iPoints);
    }

    /// <summary>Shows how close the player is to the next reward box.</summary>
    public void ResetMeleeRewardPoint(int iPoints)
    {
        var fRequired = KQ_FormulaData.GetRewardMeleeBoxPoint();
        ResetFormatKEY(m_vMeleeRewardPoint, "text_key_ui_format_val_per_val", MathF.Min(iPoints, fRequired), fRequired);
        m_vMeleeProgressBar.Value = MathF.Min(1, iPoints / fRequired);
        m_vMeleeReward.SetActive(iPoints >= fRequired);
    }

    /// <summary>Opens the reward box if the player has enough points.</summary>
    public void OnMeleePointReward()
    {
        var vHero = Hero;
        if (vHero == null)
            return;

        int iPoints = vHero.a_vMercenaryData.a_iMeleePoint;
        if (iPoints >= KQ_FormulaData.GetRewardMeleeBoxPoint())
            CurrentScreen?.StartWithInputLocked(Account.DoAPI_MELEE_POINT_REWARD(iPoints));
    }

    /// <summary>
    /// Enters the melee, or the free fight if one is running or about to begin. Does nothing until the service has said
    /// which free fight belongs to the hero's league, or while an arena match is being paid.
    /// </summary>
    /// <param name="iStageID">Stage of the melee.</param>
    public void OnStartMelee(KQ_StageCtrl vNode, int iStageID)
    {
        bool bIsMelee = KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.normal;
        int iTarget = bIsMelee ? iStageID : Hero?.a_iMeleeStageID ?? 0;
        if (iTarget > 0 && !Matching.IsMatchFound)
            vNode.LoadStage(iTarget);
    }

    /// <summary>Opens the popup with the times of the free fights, if they are known.</summary>
    public void OnFreeFightSchedule()
    {
        if (m_vMeleeSchedule.Exists())
            return;

        var vPopup = Town?.AddPopup<KQ_FreeFightScheduleCtrl>(KQ_Constant.m_strFreefightSchedule);
        if (vPopup == null)
            return;

        m_vMeleeSchedule = vPopup.Owner;
        bool bKnowsTimes = vPopup.ResetCTRL();
        if (!bKnowsTimes)
        {
            vPopup.OnClose();
            CurrentScreen?.SimpleMessageBox(Localization.Get("text_key_melee_no_schedule"));
        }
    }

    public void OnClick_MeleeInfo() => CurrentScreen?.OpenURL(Localization.Get(m_strMeleeInfoKEY), vOnClose: null);
}
