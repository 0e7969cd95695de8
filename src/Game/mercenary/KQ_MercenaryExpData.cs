namespace Orvane.Game;

/// <summary>The mercenary points that each boss of a stage gives.</summary>
[ChartRow(KQ_ChartType.MercenaryExp)]
public partial class KQ_MercenaryExpData : KQ_ChartData
{
    public static OrderedDictionary<KQ_MercenaryKindType, List<KQ_MercenaryExpData>> a_dicMercenaryExpData =>
        RowIndex<KQ_MercenaryKindType, KQ_MercenaryExpData>.Lists;

    [Column(DefaultValue = 0)]
    public KQ_MercenaryKindType m_eMercenaryType = KQ_MercenaryKindType.None;

    [Column("iStageType")]
    public int m_iStageID;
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

    /// <summary>A boss gives its value to a contributor who holds less than that, and so only once.</summary>
    public int GainOfHit(int iHeld, int iBossIndex) =>
        (uint)iBossIndex < m_iExps.Length && iHeld < m_iExps[iBossIndex] ? m_iExps[iBossIndex] : 0;

    public static KQ_MercenaryExpData? GetMercenaryExpData(KQ_MercenaryKindType eKindType, int iStageID) =>
        a_dicMercenaryExpData.GetValueOrDefault(eKindType)?.Find(vRow => vRow.m_iStageID == iStageID);
}
