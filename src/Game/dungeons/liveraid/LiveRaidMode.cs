using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.realtimeraid)]
internal sealed partial class LiveRaidMode : StageMode
{
    public override string TitleKey => "text_key_ui_realtimeraid";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.realtimeraid_stage;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.raid;

    public override bool ShowsStars => false;

    public override bool ExitsAtOnce => true;

    public override KQ_StageDB NewRecord() => new KQ_RealTimeRaidDB();

    /// <summary>Everybody gains by what an ally does.</summary>
    public KQ_UnitBase? EarnerOf(KQ_UnitBase vAttacker) =>
        vAttacker.a_eRelationType == KQ_RelationType.alliance ? Stage.OrNull()?.a_vMainChar : null;

    public override void SetUpPanel(KQ_GamePanelCtrl vPanel) => vPanel.m_vRaidHostObject.OrNull()?.SetActive(true);

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.ResetRealTimeRaidReward();
        vWindow.Hide(vWindow.LevelRow, vWindow.m_vBottomLine, vWindow.m_vDecoBack);
        vWindow.Show(Line.exp);
        vWindow.ResetRealTimeRaidResource();
        vWindow.ShowContributionRTRaid();
    }

    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.ShowNextButtons(vWindow, vStage, bHasNext);
        vWindow.OfferExitAlone();
        vWindow.ResetMagnification(KQ_StageResult.None);
    }

    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        vWindow.Hide(Line.death_pve, Death.death_msg_label);
        vWindow.Show(Line.playtime, Line.exp);
        CountDownToTown(vWindow, vWindow.RevivalSeconds, "text_key_ui_rtr_revival");
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        vWindow.Hide(Line.current_timer, Fail.btt_go_skill, Fail.btt_go_shop, Fail.btt_go_inven);
        CountDownToTown(vWindow, KQ_FormulaData.GetRealTimeRaidReturnTownTime(), "text_key_ui_rtr_cant_revival");
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        vWindow.ResetRealTimeRaidReward();
        vWindow.Hide(vWindow.LevelRow);
        vWindow.ShowContributionRTRaid();
        if (vWindow.m_vRealTimeRaidRewardICON.OrNull()?.Active != true)
            vWindow.ShowNote("text_key_raid_goes_on", "content_raid");
    }

    /// <summary>Whoever doesn't rise in time is led away.</summary>
    public override float UpdateRevivalCountdown(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        if (CountDown(ref vWindow.m_fGotoSquareRemainTime))
            vWindow.OnExit();

        return vWindow.m_fGotoSquareRemainTime;
    }

    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft)
    {
        vWindow.m_fGotoSquareRemainTime = 0;
        base.Leave(vWindow, vLoader, bWon, new(vWindow, nameof(vWindow.OnMissionStageExitComplete), vLoader));
    }

    public override void Exit(KQ_ResultCtrl vWindow)
    {
        if (Stage.OrNull()?.a_vMainChar.OrNull() is { a_bMercenaryReward: true, a_vCharacterDB: { } vRecord } vHero)
        {
            KQ_ResMGR.a_inst.AddMercenaryReward(KQ_ResourceType.gold, (int)vRecord.GetTotalStageGold());
            KQ_ResMGR.a_inst.AddMercenaryEXP(vRecord.GetTotalStageExp());
            vHero.a_bMercenaryReward = false;
        }

        vWindow.RealTimeRaidExit();
    }

    private void CountDownToTown(KQ_ResultCtrl vWindow, float fSeconds, string strKEY)
    {
        vWindow.m_fGotoSquareRemainTime = fSeconds;
        vWindow.ResetRealTimeRaidReward();
        if (vWindow.m_vRealTimeRaidRewardICON.OrNull()?.Active != true)
        {
            var bLast = Stage.OrNull()?.a_iRevivalLimitCount < 1;
            vWindow.ShowNote(bLast ? "text_key_ui_rtr_allies" : "text_key_ui_result_revive_ask", "content_raid");
        }

        vWindow.Show(Fail.rtr_cant_revival, Fail.rtr_cant_revival_label);
        vWindow.Write(Fail.rtr_cant_revival_label, strKEY, (int)fSeconds);
        vWindow.Hide(vWindow.LevelRow);
        vWindow.ResetRealTimeRaidResource();
        vWindow.ShowContributionRTRaid();
    }
}
