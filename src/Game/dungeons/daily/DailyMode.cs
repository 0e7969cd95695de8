using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.daily)]
internal sealed class DailyMode : DungeonMode
{
    public override string TitleKey => "text_key_ui_day_dungeon";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.day_key;

    public override KQ_ResourceType Price => KQ_ResourceType.daily_key;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.dayli;

    public override KQ_MissionConditionType? StartCondition => KQ_MissionConditionType.daydungeon_try;

    public override byte BonusTarget => 1;

    protected override string EmblemSprite => "content_daily";

    protected override Success RetryButton => Success.btt_retry_daily;

    public override KQ_StageDB NewRecord() => new KQ_DayliDungeonDB();

    public override void OnCleared(KQ_StageData vRow) =>
        KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.daydungeon_complete, 1);

    public override bool OwnsBonusLabel(KQ_HotTimeType ePlace) => ePlace == KQ_HotTimeType.DayDungeon;

    public override bool HidesResultForRewards => false;

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared) =>
        vWindow.AddMeterialITEM();

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        base.ShowVictory(vWindow, eGrade);
        vWindow.Show(Success.btt_halcon_buy);
    }

    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.ShowNextButtons(vWindow, vStage, bHasNext);
        vWindow.ChooseDefaultButton(RetryButton, vStage.StageRow);
    }

    /// <summary>Shows no retry button, unlike the other dungeons.</summary>
    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow) =>
        vWindow.Show(KQ_ResultCtrl.eFailGroups.fail);

    /// <summary>Shows the halcons that a victory has brought, and how many the next item grade needs.</summary>
    public override void ShowStones(KQ_ResultCtrl vWindow)
    {
        if (!vWindow.HasWon || Stones.Promised(Type) is not { } vHalcons)
            return;

        // The template leaves room for items on its left, but this dungeon gives none.
        var vEntry = vWindow.AddStones(vHalcons, KQ_Constant.m_strMaterialItemSmall, vWindow.RewardPlace);
        vEntry?.Owner.Get<Widget>()!.Anchor = new Vector2(0.5f);

        string strIcon = KQ_ResourceData.GetIconKeyData(vHalcons.Type);
        vWindow.SetGaugeHalcon(vHalcons.Type, strIcon, vHalcons.Count, vHalcons.HotTime);
    }
}
