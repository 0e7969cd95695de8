using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

/// <summary>Live raid: up to three players fight four bosses together. It is free.</summary>
[ModeOf(KQ_StageType.realtimeraid)]
internal sealed partial class LiveRaidMode : StageMode
{
    public override string TitleKey => "text_key_ui_realtimeraid";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.realtimeraid_stage;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.raid;

    public override bool ShowsStars => false;

    public override KQ_StageDB NewRecord() => new KQ_RealTimeRaidDB();

    /// <summary>
    /// Returns who gains experience from a hit: the player's hero, whichever ally has attacked. Returns null for the
    /// hits of enemies.
    /// </summary>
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

    /// <summary>Takes a dead hero out of the raid if the player has not revived it in time.</summary>
    public override float UpdateRevivalCountdown(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        bool bIsOver = CountDown(ref vWindow.m_fGotoSquareRemainTime);
        if (bIsOver)
            vWindow.OnExit();

        return vWindow.m_fGotoSquareRemainTime;
    }

    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft)
    {
        vWindow.m_fGotoSquareRemainTime = 0;
        base.Leave(vWindow, vLoader, bWon, new(vWindow, nameof(vWindow.OnMissionStageExitComplete), vLoader));
    }

    /// <summary>
    /// Leaves the raid. A mercenary's gold and experience are first added to what the player has earned as a mercenary.
    /// </summary>
    public override void Exit(KQ_ResultCtrl vWindow)
    {
        var vHero = Stage.OrNull()?.a_vMainChar.OrNull();
        var vRecord = vHero?.a_vCharacterDB;
        if (vHero != null && vRecord != null && vHero.a_bMercenaryReward)
        {
            KQ_ResMGR.a_inst.AddMercenaryReward(KQ_ResourceType.gold, (int)vRecord.GetTotalStageGold());
            KQ_ResMGR.a_inst.AddMercenaryEXP(vRecord.GetTotalStageExp());
            vHero.a_bMercenaryReward = false;
        }

        vWindow.RealTimeRaidExit();
    }

    /// <summary>Text key of what a player reads who can't revive any more.</summary>
    private string NoteAfterDefeat => HasLivingCompanion ? "text_key_ui_rtr_allies" : "text_key_ui_result_grow";

    private bool HasLivingCompanion =>
        Stage.OrNull() is { } vStage
        && vStage
            .a_vGamePanel.OrNull()
            ?.a_vPartyMemberNo.Any(lUnitID =>
                vStage.FindCHAR(lUnitID) is { } vMember && vMember != vStage.a_vMainChar && !vMember.IsDie()
            ) == true;

    /// <summary>
    /// Shows the reward, the contribution of each player, and a countdown, after which the player returns to the town.
    /// </summary>
    /// <param name="strKEY">Text key of the countdown.</param>
    private void CountDownToTown(KQ_ResultCtrl vWindow, float fSeconds, string strKEY)
    {
        // Despite their names, these parts show every countdown, even if the player can still revive.
        const Fail Countdown = Fail.rtr_cant_revival;
        const Fail CountdownText = Fail.rtr_cant_revival_label;

        vWindow.m_fGotoSquareRemainTime = fSeconds;
        ShowRewardOrNote(vWindow);
        vWindow.Show(Countdown, CountdownText);
        vWindow.Write(CountdownText, strKEY, (int)fSeconds);
        vWindow.Hide(vWindow.LevelRow);
        vWindow.ResetRealTimeRaidResource();
        vWindow.ShowContributionRTRaid();
    }

    /// <summary>Shows the reward if the player has got one, and otherwise what they can do next.</summary>
    private void ShowRewardOrNote(KQ_ResultCtrl vWindow)
    {
        vWindow.ResetRealTimeRaidReward();
        bool bShowsReward = vWindow.m_vRealTimeRaidRewardICON.OrNull()?.Active == true;
        if (bShowsReward)
            return;

        bool bCannotRevive = Stage.OrNull() is { a_iRevivalLimitCount: < 1 };
        vWindow.ShowNote(bCannotRevive ? NoteAfterDefeat : "text_key_ui_result_revive_ask", "content_raid");
    }
}
