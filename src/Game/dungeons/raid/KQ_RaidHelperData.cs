namespace Orvane.Game;

/// <summary>A helper whom the game offers as a companion for raids. The id of the row is the helper's class.</summary>
[ChartRow(KQ_ChartType.RaidHelper)]
[EnumColumn("btGrade", typeof(KQ_ItemGradeType))]
public partial class KQ_RaidHelperData : KQ_ChartData
{
    private readonly List<KQ_GearItem> m_vITEMs = [];
    private readonly List<KQ_CharSkillBase> m_vSKILLs = [];
    private int[] m_iGEARIDs = [];
    private KQ_ItemGradeType[] m_eGEARGRADEs = [];

    public long a_lExp { get; private set; }

    /// <summary>Text key of the helper's name. It is drawn at random when the tables are loaded.</summary>
    [NoColumn]
    public string a_strNickNameKEY { get; private set; } = "";
    public KQ_GearItem[]? a_vITEMs => NullIfEmpty(m_vITEMs.ToArray());
    public KQ_CharSkillBase[]? a_vSKILLs => NullIfEmpty(m_vSKILLs.ToArray());

    private KQ_ClassType HelperClass => (KQ_ClassType)m_iID;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_strNickNameKEY = DrawNameKey();
        m_iGEARIDs = ReadInts(vData, "iPart", (int)KQ_EquipPart.count);
        m_eGEARGRADEs = ReadGrades(vData, "btGrade", (int)KQ_EquipPart.count);
    }

    /// <summary>Creates the helper's gear and skills.</summary>
    /// <param name="dicSkills">The skills of all classes.</param>
    public void UpdateINFO(IReadOnlyDictionary<int, KQ_ChartData> dicSkills)
    {
        m_vSKILLs.Clear();
        m_vITEMs.Clear();
        var vClass = KQ_ClassData.GetClassData(HelperClass);
        foreach (var vSkillRow in dicSkills.Values.OfType<KQ_CharSkillData>())
        {
            if (vClass?.CheckClassCode(vSkillRow.a_iClassCode) == true)
                AddSkill(vSkillRow);
        }

        foreach (var (iItemID, eGrade) in m_iGEARIDs.Zip(m_eGEARGRADEs))
        {
            var vGear = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iItemID));
            if (vGear == null)
                continue;

            vGear.a_eGrade = eGrade;
            vGear.UpdateSTATs();
            m_vITEMs.Add(vGear);
        }
    }

    /// <summary>Draws one of the names for the helper's class.</summary>
    private string DrawNameKey() =>
        HelperClass == KQ_ClassType.saber
            ? $"text_key_raid_bot_name_00{LocalRandom.Range(0, 4)}"
            : $"text_key_raid_bot_name_0{LocalRandom.Range(0, 8)}";

    /// <summary>Adds a skill, unless it has to be learned first.</summary>
    private void AddSkill(KQ_CharSkillData vRow)
    {
        var vSkill = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow);

        // A new skill counts as learned if the class has it from the beginning.
        if (vSkill is not { a_IsLearning: true })
            return;

        // Each stat of a skill has its own level. A helper has the highest one that their hero's level allows.
        int iHelperLevel = KQ_LevelData.LevelOf(a_lExp);
        var vHighestLevel = vRow
            .a_vSkillLevelData?.TakeWhile(vLevel => vLevel.a_iNeedCharLevel <= iHelperLevel)
            .LastOrDefault();
        vSkill.a_iSkillLevel.AsSpan().Fill(vHighestLevel?.a_iLevel ?? 1);
        vSkill.UpdateSTATs();
        m_vSKILLs.Add(vSkill);
    }
}
