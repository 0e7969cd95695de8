using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

/// <summary>Party raid: the player fights a boss with two bots, for a reward that they have chosen before.</summary>
[ModeOf(KQ_StageType.raid)]
internal sealed partial class RaidMode : DungeonMode
{
    public override string TitleKey => "text_key_ui_raid_title";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.raid_key;

    public override KQ_ResourceType Price => KQ_ResourceType.raid_key;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.raid;

    public override KQ_MissionConditionType? StartCondition => KQ_MissionConditionType.raid_try;

    public override bool KeepsEarlierDrops => true;

    public override SHOW_ACTION_TYPE ShowOffAction => SHOW_ACTION_TYPE.Raid;

    protected override string EmblemSprite => "content_raid";

    protected override Success RetryButton => Success.btt_retry_raid;

    /// <summary>"Again" brings the same reward group as the last run.</summary>
    public override int RetryRate => KQ_AccountMGR.a_inst.a_vRaidConfig?.a_iGambleGroupID ?? 0;

    public override KQ_StageDB NewRecord() => new KQ_RaidDB();

    public override void SetUpPanel(KQ_GamePanelCtrl vPanel) => vPanel.m_vRaidHostObject.OrNull()?.SetActive(true);

    public override void UpdateTimer(KQ_GamePanelCtrl vPanel)
    {
        base.UpdateTimer(vPanel);
        vPanel.BotRivivalUI();
    }

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.Hide(vWindow.LevelRow, KQ_ResultCtrl.Gains, vWindow.m_vBottomLine, vWindow.m_vDecoBack);
        vWindow.Show(RetryButton);
    }

    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.ShowNextButtons(vWindow, vStage, bHasNext);
        vWindow.ResetMagnification(KQ_StageResult.None);
        vWindow.ChooseDefaultButton(RetryButton, vStage.StageRow);
    }

    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        vWindow.Write(Death.death_msg_label, "text_key_ui_auto_cancel_msg");
        vWindow.Hide(vWindow.LevelRow, Line.exp);
        vWindow.Show(Line.death_pve, Death.death_msg_label);
        vWindow.ShowContribution();
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        vWindow.Hide(Line.current_timer, KQ_ResultCtrl.eFailGroups.fail);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        vWindow.Hide(vWindow.LevelRow);
        ShowLeaveWarning(vWindow);
        vWindow.ShowContribution();
    }

    public override KQ_ItemGradeType MinHighlightedGrade(KQ_StageData vRow) => KQ_ItemGradeType.ancient;

    public override void ShowVictoryRewards(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero) => vWindow.ShowContribution();

    /// <summary>"Again" uses the same companions as the last run.</summary>
    public override void OnRetry(KQ_StageData vRow) => KQ_AccountMGR.a_inst.a_vRaidConfig?.CreateBots(vRow);
}
