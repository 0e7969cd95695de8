namespace Orvane.Game;

// The menu's door to the melee field and the free fight, and the box.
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

    /// <summary>Shown while the box can be opened.</summary>
    [Needed]
    public SceneObject m_vMeleeReward = null!;

    /// <summary>The usual button, and that of a free fight which is about to begin.</summary>
    [Needed]
    public SceneObject[] m_vMeleeButtons = [];

    /// <summary>Shown while a free fight runs.</summary>
    [Needed]
    public SceneObject m_vFreeFightButtonEffect = null!;

    private SceneObject? m_vMeleeSchedule;

    /// <summary>Says that a free fight runs, or when the next one begins.</summary>
    public static void ShowMeleeTime(Label vLabel)
    {
        if (KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.start)
            vLabel.SetFormat("text_key_ui_melee_playing");
        else if (CurrentScreen?.GetBattleSchedule(KQ_BattleScheduleType.melee, out var dtStart, out _) == true)
            vLabel.SetFormat("text_key_ui_freefight_open_timer", KQ_FreeFightScheduleCtrl.ClockOf(dtStart));
    }

    public void ResetMeleeButon(KQ_FreeFightStatusType eStatus)
    {
        m_vMeleeButtons.ShowOnly(eStatus == KQ_FreeFightStatusType.ready ? 1 : 0);
        ResetLocalizeKEY(
            m_vMeleeTitleLocalize,
            eStatus == KQ_FreeFightStatusType.normal ? "text_key_ui_melee_field" : "text_key_ui_melee_instance_field"
        );
        m_vFreeFightButtonEffect.SetActive(eStatus == KQ_FreeFightStatusType.start);
        ShowMeleeTime(m_vMeleeNoticeText);
        if (a_vArenaRewardInfoCtrl.OrNull() is { } vRewards)
            ShowMeleeTime(vRewards.m_vMeleeTimeLabel);
    }

    public void ResetMeleeData(KQ_ArenaLeagueType eMin, KQ_ArenaLeagueType eMax, int iPoints)
    {
        KQ_MeleeLeague.Show(m_vMeleeLeagueValue, "text_key_ui_melee_current_section", eMin, eMax);
        ResetMeleeRewardPoint(iPoints);
    }

    public void ResetMeleeRewardPoint(int iPoints)
    {
        var fNeeded = KQ_FormulaData.GetRewardMeleeBoxPoint();
        ResetFormatKEY(m_vMeleeRewardPoint, "text_key_ui_format_val_per_val", MathF.Min(iPoints, fNeeded), fNeeded);
        m_vMeleeProgressBar.Value = MathF.Min(1, iPoints / fNeeded);
        m_vMeleeReward.SetActive(iPoints >= fNeeded);
    }

    public void OnMeleePointReward()
    {
        if (Hero?.a_vMercenaryData.a_iMeleePoint is not { } iPoints || Matching.IsBusy)
            return;

        if (iPoints >= KQ_FormulaData.GetRewardMeleeBoxPoint())
            CurrentScreen?.StartWithInputLocked(Account.DoAPI_MELEE_POINT_REWARD(iPoints));
        else
            CurrentScreen?.SimpleMessageBox(Localization.Get("text_key_melee_box_hint"));
    }

    /// <summary>
    /// Which free fight is the hero's comes with the arena's information; until then its button does nothing.
    /// </summary>
    public void OnStartMelee(KQ_StageCtrl vNode, int iStageID)
    {
        var iTarget =
            KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.normal ? iStageID : Hero?.a_iMeleeStageID ?? 0;
        if (iTarget > 0 && !Matching.IsBusy)
            vNode.LoadStage(iTarget);
    }

    public void OnFreeFightSchedule()
    {
        if (
            m_vMeleeSchedule.Exists()
            || Town?.AddPopup<KQ_FreeFightScheduleCtrl>(KQ_Constant.m_strFreefightSchedule) is not { } vPopup
        )
        {
            return;
        }

        m_vMeleeSchedule = vPopup.Owner;
        if (vPopup.ResetCTRL())
            return;

        vPopup.OnClose();
        CurrentScreen?.SimpleMessageBox(Localization.Get("text_key_melee_no_schedule"));
    }

    public void OnClick_MeleeInfo() => CurrentScreen?.OpenURL(Localization.Get(m_strMeleeInfoKEY), null);
}
