namespace Orvane.Game;

// The passes that link rows of different tables after a load. A feature implements its passes in its own share of this class.
// The tables load again at every sign-in, so a pass empties what it fills.
public partial class KQ_GlobalChartMGR
{
    // Later passes read what earlier ones built: the raid helpers, for one, need the level totals.
    private void ArrangeAll()
    {
        ArrangeItemOption();
        ArrangeClassData();
        ArrangeItemGroup();
        ArrangeStageItem();
        ArrangeSkillLevel();
        ArrangeMissionData();
        ArrangeStageBot();
        ArrangeStageBattleField();
        ArrangeBookData();
        ArrangeItemData();
        ArrangeReinforceInfoData();
        ArrangeMessageData();
        ArrangeShowoffData();
        ArrangeWeeklyRewardData();
        ArrangeTutorialData();
        ArrangeGuildData();
        KQ_LevelData.ArrangeData();
        ArrangeItemChemiData();
        ArrangeRaidHelperData();
        ArrangeMiniGameIconData();
        ArrangeMercenaryGradeData();
        ArrangeWeekMercenaryGradeData();
        ArrangeMercenaryExpData();
        ArrangeMeleeGradeData();
        ArrangeMeleeBuffLinkData();
    }

    partial void ArrangeItemOption();
    partial void ArrangeItemGroup();
    partial void ArrangeStageItem();
    partial void ArrangeSkillLevel();
    partial void ArrangeMissionData();
    partial void ArrangeStageBot();
    partial void ArrangeStageBattleField();
    partial void ArrangeBookData();
    partial void ArrangeItemData();
    partial void ArrangeReinforceInfoData();
    partial void ArrangeShowoffData();
    partial void ArrangeWeeklyRewardData();
    partial void ArrangeTutorialData();
    partial void ArrangeGuildData();
    partial void ArrangeItemChemiData();
    partial void ArrangeRaidHelperData();
    partial void ArrangeMiniGameIconData();
    partial void ArrangeMercenaryGradeData();
    partial void ArrangeWeekMercenaryGradeData();
    partial void ArrangeMercenaryExpData();
    partial void ArrangeMeleeGradeData();
    partial void ArrangeMeleeBuffLinkData();

    private void ArrangeClassData()
    {
        foreach (var vClass in GetRows<KQ_ClassData>(KQ_ChartType.Class))
        {
            vClass.ArrangeData();
        }
    }

    private void ArrangeMessageData()
    {
        KQ_MessageData.a_dicMessageDATA.Clear();
        foreach (var vSteps in GetRows<KQ_MessageData>(KQ_ChartType.Message).GroupBy(vRow => vRow.a_iMessageID))
        {
            KQ_MessageData.a_dicMessageDATA.Add(vSteps.Key, [.. vSteps]);
        }
    }
}
