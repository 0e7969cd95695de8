namespace Orvane.Game;

/// <summary>A character class: its basic stats, its default looks and what a new character starts with.</summary>
[ChartRow(KQ_ChartType.Class)]
public partial class KQ_ClassData : KQ_UnitBaseData
{
    private const int m_iPartCount = 7;
    private const int m_iGradeCount = 10;
    private const int m_iGroupCount = 3;

    private readonly KQ_GearItem?[] m_vGEARs = new KQ_GearItem?[m_iPartCount];
    private float[] m_vSTATs = new float[(int)KQ_StatType.BasicCount];
    private int[] m_vParts = new int[m_iPartCount];
    private KQ_ItemGradeType[] m_vStartGrades = new KQ_ItemGradeType[m_iGradeCount];
    private int[] m_vStartItemGroups = new int[m_iGroupCount];
    private KQ_CharSkillData[]? m_vSKILLs;
    private int[]? m_vSkillIDs;
    private float m_fLowHP;

    [NoColumn]
    private int m_iClassCode = 1;

    public KQ_GearItem?[] a_vGEARs => m_vGEARs;
    public float[] a_vSTATs => m_vSTATs;
    public int[] a_vParts => m_vParts;
    public KQ_ItemGradeType[] a_vStartGrades => m_vStartGrades;
    public KQ_CharSkillData[]? a_vSKILLs => m_vSKILLs;
    public int a_iClassCode => m_iClassCode;
    public override float a_fLowHP => m_fLowHP;

    public static KQ_ClassData? GetClassData(KQ_ClassType eClass) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ClassData>(KQ_ChartType.Class, (int)eClass);

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_vSkillIDs = NullIfEmpty(ReadInts(vData, "iSkill", KQ_JSONCtrl.GetINT(vData, "iSkillCount", 0)));
        m_vSTATs = ReadFloats(vData, "fStat", (int)KQ_StatType.BasicCount);
        m_vParts = ReadInts(vData, "iPart", m_iPartCount);
        m_vStartGrades = ReadGrades(vData, "btGrade", m_iGradeCount);
        m_vStartItemGroups = ReadInts(vData, "iGroup", m_iGroupCount);
        m_iClassCode = m_iID >= 2 ? 1 << (m_iID - 1) : 1;
    }

    public virtual void ArrangeData()
    {
        var vCharts = KQ_GlobalChartMGR.a_inst;
        for (int i = 0; i < m_iPartCount; i++)
        {
            m_vGEARs[i] = KQ_ItemBase.CreateItem<KQ_GearItem>(
                vCharts.GetData<KQ_ItemData>(KQ_ChartType.Item, m_vParts[i])
            );
        }
        if (m_vSkillIDs != null)
        {
            var vSkills = m_vSkillIDs.Select(iID => vCharts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID));
            m_vSKILLs = NullIfEmpty(vSkills.OfType<KQ_CharSkillData>().ToArray());
        }
    }

    public virtual KQ_ItemGroupData? PickStartItemGroupData() =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemGroupData>(
            KQ_ChartType.ItemGroup,
            m_vStartItemGroups[KQ_Util.Random(m_iGroupCount)]
        );

    /// <summary>Whether a class mask, as items, options and skills carry it, includes this class.</summary>
    public virtual bool CheckClassCode(int iClassCode) => (iClassCode & m_iClassCode) == m_iClassCode;
}
