namespace Orvane.Game;

/// <summary>The mercenary points that a hit on each boss of a stage is worth.</summary>
[ChartRow(KQ_ChartType.MercenaryExp)]
public partial class KQ_MercenaryExpData : KQ_ChartData
{
    public static OrderedDictionary<KQ_MercenaryKindType, List<KQ_MercenaryExpData>> a_dicMercenaryExpData =>
        RowIndex<KQ_MercenaryKindType, KQ_MercenaryExpData>.Lists;

    [Column(DefaultValue = 0)]
    public KQ_MercenaryKindType m_eMercenaryType = KQ_MercenaryKindType.None;

    [Column("iStageType")]
    public int m_iStageID;

    /// <summary>Points by index of the boss.</summary>
    public readonly int[] m_iExps = new int[4];

    public KQ_MercenaryKindType a_eMercenaryType => m_eMercenaryType;
    public int a_iStageID => m_iStageID;
    public int[] a_iExps => m_iExps;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        for (int iBoss = 0; iBoss < m_iExps.Length; iBoss++)
            m_iExps[iBoss] = KQ_JSONCtrl.GetINT(vData, "iBoss" + (iBoss + 1));
    }

    /// <summary>
    /// Returns the points for a hit on a boss, or 0 if the player already has them. Each boss is worth more than all
    /// bosses before it together, for example 5, 10, 20 and 40 points. So a player who has fewer points than a boss is
    /// worth does not have its points yet.
    /// </summary>
    /// <param name="iEarned">The points that the player has earned in this stage so far.</param>
    public int GainOfHit(int iEarned, int iBossIndex)
    {
        bool bIsBoss = iBossIndex >= 0 && iBossIndex < m_iExps.Length;
        if (!bIsBoss)
            return 0;

        int iWorth = m_iExps[iBossIndex];
        return iEarned < iWorth ? iWorth : 0;
    }

    public static KQ_MercenaryExpData? GetMercenaryExpData(KQ_MercenaryKindType eKindType, int iStageID) =>
        a_dicMercenaryExpData.GetValueOrDefault(eKindType)?.Find(vRow => vRow.m_iStageID == iStageID);
}
