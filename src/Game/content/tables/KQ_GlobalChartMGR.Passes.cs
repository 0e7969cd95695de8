namespace Orvane.Game;

// Links rows of different tables after all tables have been loaded. Each feature has its methods in its own part of
// this class. The tables are loaded again at every sign-in, so each method must first clear what it fills.
public partial class KQ_GlobalChartMGR
{
    /// <summary>
    /// Runs all methods. Add new ones at the end, and keep the order of the others, because some use the results of
    /// earlier ones.
    /// </summary>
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

        // The helpers need the levels.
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

    /// <summary>Fills the <see cref="RowIndex{TKey,TRow}"/> of a table.</summary>
    /// <param name="vKeyOf">Returns the key by which a row is grouped.</param>
    private void Index<TKey, TRow>(KQ_ChartType eType, Func<TRow, TKey> vKeyOf)
        where TKey : notnull
        where TRow : KQ_ChartData
    {
        RowIndex<TKey, TRow>.Lists.Clear();
        foreach (var vRow in GetRows<TRow>(eType))
            RowIndex<TKey, TRow>.Add(vKeyOf(vRow), vRow);
    }
}
