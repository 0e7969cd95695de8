namespace Orvane.Game;

/// <summary>
/// A class of heroes: its basic stats, how it looks without equipment, and what a new hero starts with.
/// </summary>
[ChartRow(KQ_ChartType.Class)]
[EnumColumn("btGrade", typeof(KQ_ItemGradeType))]
public partial class KQ_ClassData : KQ_UnitBaseData
{
    private const int m_iPartCount = 7;
    private const int m_iGradeCount = 10;
    private const int m_iGroupCount = 3;

    /// <summary>Items that show how a part looks without equipment. The index is a <see cref="KQ_MeshPart"/>.</summary>
    private readonly KQ_GearItem?[] m_vGEARs = new KQ_GearItem?[m_iPartCount];
    private float[] m_vSTATs = new float[(int)KQ_StatType.BasicCount];

    /// <summary>Ids of the items in <see cref="m_vGEARs"/>.</summary>
    private int[] m_vParts = new int[m_iPartCount];

    /// <summary>Grades of the items that a new hero starts with. The index is a <see cref="KQ_EquipPart"/>.</summary>
    private KQ_ItemGradeType[] m_vStartGrades = new KQ_ItemGradeType[m_iGradeCount];

    /// <summary>Sets from which a new hero gets one at random.</summary>
    private int[] m_vStartItemGroups = new int[m_iGroupCount];
    private KQ_CharSkillData[]? m_vSKILLs;
    private int[]? m_vSkillIDs;
    private float m_fLowHP;

    /// <summary>A number with one bit, by which items, options and skills name the class.</summary>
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
        m_iClassCode = 1 << Math.Max(0, m_iID - 1);
    }

    /// <summary>
    /// Creates the class's items and finds the rows of its skills, after all tables have been loaded.
    /// </summary>
    public virtual void ArrangeData()
    {
        var vCharts = KQ_GlobalChartMGR.a_inst;
        for (int i = 0; i < m_iPartCount; i++)
        {
            var vItemData = vCharts.GetData<KQ_ItemData>(KQ_ChartType.Item, m_vParts[i]);
            m_vGEARs[i] = KQ_ItemBase.CreateItem<KQ_GearItem>(vItemData);
        }

        if (m_vSkillIDs != null)
        {
            var vSkills = m_vSkillIDs.Select(iID => vCharts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID));

            // Null, not an empty array, stands for a class without skills.
            m_vSKILLs = NullIfEmpty(vSkills.OfType<KQ_CharSkillData>().ToArray());
        }
    }

    /// <summary>Draws the set that a new hero starts with.</summary>
    public virtual KQ_ItemGroupData? PickStartItemGroupData() =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemGroupData>(
            KQ_ChartType.ItemGroup,
            m_vStartItemGroups[KQ_Util.Random(m_iGroupCount)]
        );

    /// <summary>Returns true if a class code includes this class. Items, options and skills have such codes.</summary>
    /// <param name="iClassCode">One bit for each class.</param>
    public virtual bool CheckClassCode(int iClassCode) => (iClassCode & m_iClassCode) == m_iClassCode;
}
