using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;

namespace Orvane.Game;

/// <summary>Adventure: a run of a single hero against the clock, started from the world map.</summary>
[ModeOf(KQ_StageType.mission)]
internal sealed partial class AdventureMode : StageMode
{
    // Up to this chapter, the AI can play a stage only after the player has cleared it once.
    private const int LastGuidedChapter = 3;

    public override string TitleKey => "text_key_ui_stage";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.mission_stage;

    public override KQ_ResourceType Price => KQ_ResourceType.adv_point;

    public override long PriceOf(KQ_StageData vRow) => vRow.a_lUseAdventurePoint;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.adventure;

    public override byte BonusTarget => 1;

    public override bool HasMonsterDrops => true;

    public override bool OffersRetryAfterVictory => true;

    public override bool OffersRetryAfterDefeat => true;

    public override KQ_StageDB NewRecord() => new KQ_MissionDB();

    public override bool OwnsBonusLabel(KQ_HotTimeType ePlace) =>
        ePlace is KQ_HotTimeType.Stage or KQ_HotTimeType.StagePrepare;

    /// <summary>
    /// True if the AI can play this stage for the player. In the first chapters, the player has to clear each stage
    /// once without it.
    /// </summary>
    public static bool CanAutoPlay(KQ_StageDB? vRecord) =>
        vRecord?.a_vStageData?.a_iChapter > LastGuidedChapter || vRecord?.GetBestRank() < KQ_StageResult.Count;

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        base.ShowVictory(vWindow, eGrade);
        vWindow.CountUp();
    }

    /// <summary>
    /// After a defeat, also offers the previous stage, which is easier. The button is disabled if the player can't pay
    /// for that stage.
    /// </summary>
    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        var bCanGoBack = vRow.a_vPrev != null && Account.CanPay(vRow.a_vPrev);
        vWindow.Show(bCanGoBack ? Fail.btt_prev_stage_enable : Fail.btt_prev_stage_disable);
    }

    public override void Exit(KQ_ResultCtrl vWindow) =>
        vWindow.AskToQuit("text_key_pause_exit", new(vWindow, nameof(vWindow.MissionStageExit)));
}
