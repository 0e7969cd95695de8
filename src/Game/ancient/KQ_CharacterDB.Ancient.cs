namespace Orvane.Game;

// A character's progress on the ancient sets, and what wearing a complete one earns it.
public partial class KQ_CharacterDB
{
    public readonly OrderedDictionary<int, KQ_AncientForce> m_dicAncientForce = [];
    public KQ_AncientPassiveFlag m_eAncientPassive;

    public OrderedDictionary<int, KQ_AncientForce> a_dicAncientForce => m_dicAncientForce;
    public KQ_AncientPassiveFlag a_eAncientPassive { get => m_eAncientPassive; set => m_eAncientPassive = value; }

    /// <summary>The applied set; the first, should there be several.</summary>
    public KQ_AncientForce? a_vAncientForce
    {
        get
        {
            foreach (var (_, record) in m_dicAncientForce)
            {
                if (record.a_bApplying)
                    return record;
            }
            return null;
        }
    }

    /// <summary>The record of the set that the character wears whole and in the highest grade.</summary>
    private KQ_AncientForce? PerfectedAncientSet =>
        GetGearItem(KQ_EquipPart.weapon)?.a_vItemData is { a_iSetGroup: var groupId }
            && WearsWholeSet(groupId, KQ_ItemGradeType.imperishability)
            ? GetAncientByGroupID(groupId)
            : null;

    public KQ_AncientForce? GetAncientByGroupID(int iGroupID) => m_dicAncientForce.GetValueOrDefault(iGroupID);

    /// <summary>For a set that has never been touched, an empty record that is not kept.</summary>
    public KQ_AncientForce AncientOrEmpty(int iGroupID) => GetAncientByGroupID(iGroupID) ?? new KQ_AncientForce(iGroupID);

    /// <summary>The character's skill of that id; if it has none, it gets it unlearned.</summary>
    public KQ_CharSkillBase? HoldAncientSkill(int iSkillID)
    {
        var row = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iSkillID);
        if (!m_dicSKILLs.ContainsKey(iSkillID))
            AddSKILL(KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(row), false);
        return m_dicSKILLs.GetValueOrDefault(iSkillID);
    }

    /// <summary>The level to which a category's passive lets the stats of its sets' skills rise.</summary>
    public static int AncientCapAt(int iPassiveLevel) => iPassiveLevel * (int)KQ_FormulaData.GetAncientActiveUpgradeCOUNT() + 10;

    /// <summary>The level at which the stats of an ancient skill stop for now.</summary>
    public int GetAncientLevelCap(KQ_CharSkillBase vSkill)
    {
        var group = KQ_GlobalChartMGR.a_inst.GetData<KQ_AncientSkillGroupData>(KQ_ChartType.Ancient_skillgroup, vSkill.a_iID);
        var category = group?.a_eCategoryID ?? KQ_InfluenceType.None;
        int cap = vSkill.GetSkillGROUP() switch
        {
            KQ_SkillGroup.Active_Ancient when IsAncientPassive(category) =>
                AncientCapAt(m_dicSKILLs.GetValueOrDefault(AncientSets.PassiveSkillID(category))?.GetSkillLevel(0) ?? 0),
            KQ_SkillGroup.Active_Ancient => (int)KQ_FormulaData.GetAncientActiveLevelMAX(0),
            KQ_SkillGroup.Passive_Ancient_1 when !IsAncientPassive(KQ_InfluenceType.Final) =>
                (int)KQ_FormulaData.GetAncientCategoryPassiveLevelMAX(),
            _ => int.MaxValue,
        };
        return Math.Min(cap, vSkill.GetMaximumLevel());
    }

    /// <summary>A category's passive needs its five sets liberated, and the final one the other four open.</summary>
    public bool CanOpenAncientPassive(KQ_InfluenceType eType) => eType == KQ_InfluenceType.Final
        ? m_eAncientPassive == AncientSets.AllCategoryPassives
        : !IsAncientPassive(eType) && AncientSets.IDsOf(this, eType).All(id => GetAncientByGroupID(id)?.a_bLiberate == true);

    public void ClearAncient() => m_dicAncientForce.Clear();

    public virtual void ParseAncientForceData(JsonNode? vData)
    {
        if (!IsOwnRow(vData, "ancient force"))
            return;

        var record = new KQ_AncientForce(vData);
        m_dicAncientForce[record.a_iSetGroupID] = record;
    }

    /// <summary>True when that character wears all ten parts of this one's applied set, in any grade.</summary>
    public bool AncientForceCheck(KQ_CharacterDB? vCharacter) =>
        vCharacter != null && a_vAncientForce is { } applied && vCharacter.WearsWholeSet(applied.a_iSetGroupID, null);

    public virtual bool AncientForceItemCheck(KQ_CharacterDB? vCharacter) => vCharacter?.PerfectedAncientSet != null;

    /// <summary>Fills that character's ancient skill slot with the skill of its weapon's set if earned, else empties it.</summary>
    public KQ_CharSkillBase? AncientActiveCheck(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter == null)
            return null;

        var earned = vCharacter.PerfectedAncientSet is { a_bLiberate: true } record
            && vCharacter.FindSKILL(KQ_AncientForce.ActiveSkillID(record.a_iSetGroupID)) is KQ_CharSkillBase { a_IsLearning: true } skill
                ? skill
                : null;
        vCharacter.EquipSkill(earned, KQ_SkillSLOT.ancient_Active);
        earned?.UpdateSTATs();
        return earned;
    }

    /// <summary>The applied set's progress in percent, as it would be with so many more parts and so much more tribute.</summary>
    public float GetAncientApplyingProgress(int iExtraItems, long lExtraTribute)
    {
        if (a_vAncientForce is not { } applied)
            return 0;
        if (applied.a_bLiberate)
            return 100;

        int parts = iExtraItems + BitOperations.PopCount((uint)applied.a_eRegPart & ((1 << PartCount) - 1));
        long tribute = lExtraTribute;
        foreach (int amount in applied.a_lResources)
            tribute += amount;
        decimal tributeDone = tribute / (decimal)KQ_FormulaData.GetAncientSoulTributeCompleteCount();
        decimal itemShare = (decimal)KQ_FormulaData.GetAncientSoulItemRatio() * 100 * Math.Min(1, parts / (decimal)PartCount);
        decimal tributeShare = (decimal)KQ_FormulaData.GetAncientSoulTributeRatio() * 100
            * Math.Min((decimal)KQ_FormulaData.GetAncientSoulBuffTributeMaxRatio(), tributeDone);
        return CutToHundredths(itemShare + tributeShare);
    }

    /// <summary>The percent that the applied set's soul adds to experience and gold.</summary>
    public float GetAncientSoulBuffRatio()
    {
        decimal grown = (decimal)KQ_FormulaData.GetAncientSoulBuffCompleteRatio() * (decimal)GetAncientApplyingProgress(0, 0) / 100;
        decimal ratio = Math.Min(
            (decimal)KQ_FormulaData.GetAncientSoulBuffMaxRatio(), (decimal)KQ_FormulaData.GetAncientSoulBuffBasicRatio() + grown);
        return CutToHundredths(ratio * 100);
    }

    public bool IsAncientPassive(KQ_InfluenceType eType) => (m_eAncientPassive & AncientPassiveFlag(eType)) != 0;

    public KQ_AncientPassiveFlag AncientPassiveFlag(KQ_InfluenceType eType) =>
        eType is >= KQ_InfluenceType.Andarasa and <= KQ_InfluenceType.Final
            ? (KQ_AncientPassiveFlag)(1 << (eType - KQ_InfluenceType.Andarasa))
            : KQ_AncientPassiveFlag.none;

    // In decimals, or a float's error would cut 8.30 to 8.29.
    private static float CutToHundredths(decimal value) => (float)(Math.Truncate(value * 100) / 100);

    private bool WearsWholeSet(int groupId, KQ_ItemGradeType? grade)
    {
        var worn = GearOf(m_eGearSetID);
        foreach (var gear in worn)
        {
            if (gear?.a_vItemData?.a_iSetGroup != groupId || (grade != null && gear.a_eGrade != grade))
                return false;
        }
        return !worn.IsEmpty;
    }
}
