namespace Orvane.Game;

/// <summary>The computer's raid companion of the class with this id.</summary>
[ChartRow(KQ_ChartType.RaidHelper)]
public partial class KQ_RaidHelperData : KQ_ChartData
{
    private readonly List<KQ_GearItem> m_vITEMs = [];
    private readonly List<KQ_CharSkillBase> m_vSKILLs = [];
    private int[] m_iGEARIDs = [];
    private KQ_ItemGradeType[] m_eGEARGRADEs = [];

    public long a_lExp { get; private set; }

    /// <summary>Drawn when the tables are loaded.</summary>
    [NoColumn]
    public string a_strNickNameKEY { get; private set; } = "";
    public KQ_GearItem[]? a_vITEMs => NullIfEmpty(m_vITEMs.ToArray());
    public KQ_CharSkillBase[]? a_vSKILLs => NullIfEmpty(m_vSKILLs.ToArray());

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        var bSaber = m_iID == (int)KQ_ClassType.saber;
        a_strNickNameKEY = $"text_key_raid_bot_name_{(bSaber ? "00" : "0")}{LocalRandom.Range(0, bSaber ? 4 : 8)}";
        m_iGEARIDs = ReadInts(vData, "iPart", (int)KQ_EquipPart.count);
        m_eGEARGRADEs = ReadGrades(vData, "btGrade", (int)KQ_EquipPart.count);
    }

    /// <summary>
    /// Builds the gear, and the skills that the class starts with at the highest level that the companion has reached.
    /// </summary>
    public void UpdateINFO(IReadOnlyDictionary<int, KQ_ChartData> dicSkills)
    {
        m_vSKILLs.Clear();
        m_vITEMs.Clear();
        var vClass = KQ_ClassData.GetClassData((KQ_ClassType)m_iID);
        foreach (
            var vRow in dicSkills
                .Values.OfType<KQ_CharSkillData>()
                .Where(vRow => vClass?.CheckClassCode(vRow.a_iClassCode) == true)
        )
        {
            AddSkill(vRow);
        }

        foreach (var (iItemID, eGrade) in m_iGEARIDs.Zip(m_eGEARGRADEs))
        {
            if (KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iItemID)) is { } vGear)
            {
                vGear.a_eGrade = eGrade;
                vGear.UpdateSTATs();
                m_vITEMs.Add(vGear);
            }
        }
    }

    private void AddSkill(KQ_CharSkillData vRow)
    {
        if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow) is not { a_IsLearning: true } vSkill)
            return;

        int iCharLevel = KQ_LevelData.LevelOf(a_lExp);
        var vReached = vRow
            .a_vSkillLevelData?.TakeWhile(vLevel => vLevel.a_iNeedCharLevel <= iCharLevel)
            .LastOrDefault();
        vSkill.a_iSkillLevel.AsSpan().Fill(vReached?.a_iLevel ?? 1);
        vSkill.UpdateSTATs();
        m_vSKILLs.Add(vSkill);
    }
}
