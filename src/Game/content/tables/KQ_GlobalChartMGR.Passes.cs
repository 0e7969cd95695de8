namespace Orvane.Game;

// The passes that link rows of different tables after a load. A feature implements its passes in its own share of this
// class. The tables load again at every sign-in, so a pass empties what it fills.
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
        KQ_ItemChemiData.ArrangeData();
        ArrangeRaidHelperData();
        ArrangeMiniGameIconData();
        ArrangeMercenaryGradeData();
        ArrangeWeekMercenaryGradeData();
        ArrangeMercenaryExpData();
        ArrangeMeleeGradeData();
        ArrangeMeleeBuffLinkData();
    }

    protected virtual void ArrangeClassData()
    {
        foreach (var vClass in GetRows<KQ_ClassData>(KQ_ChartType.Class))
            vClass.ArrangeData();
    }

    protected virtual void ArrangeMessageData() =>
        Index(KQ_ChartType.Message, (KQ_MessageData vRow) => vRow.a_iMessageID);

    private void Index<TKey, TRow>(KQ_ChartType eType, Func<TRow, TKey> vKeyOf)
        where TKey : notnull
        where TRow : KQ_ChartData
    {
        RowIndex<TKey, TRow>.Lists.Clear();
        foreach (var vRow in GetRows<TRow>(eType))
            RowIndex<TKey, TRow>.Add(vKeyOf(vRow), vRow);
    }
}
