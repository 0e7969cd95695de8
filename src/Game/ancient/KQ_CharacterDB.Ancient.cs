namespace Orvane.Game;

// A character's progress on the ancient sets, and what wearing a complete one earns it.
public partial class KQ_CharacterDB
{
    public readonly OrderedDictionary<int, KQ_AncientForce> m_dicAncientForce = [];
    public KQ_AncientPassiveFlag m_eAncientPassive;

    public OrderedDictionary<int, KQ_AncientForce> a_dicAncientForce => m_dicAncientForce;
    public KQ_AncientPassiveFlag a_eAncientPassive
    {
        get => m_eAncientPassive;
        set => m_eAncientPassive = value;
    }

    /// <summary>The applied set; the first, should there be several.</summary>
    public KQ_AncientForce? a_vAncientForce
    {
        get
        {
            foreach (var (_, vRecord) in m_dicAncientForce)
            {
                if (vRecord.a_bApplying)
                    return vRecord;
            }
            return null;
        }
    }

    /// <summary>The record of the set that the character wears whole and in the highest grade.</summary>
    private KQ_AncientForce? PerfectedAncientSet =>
        GetGearItem(KQ_EquipPart.weapon)?.a_vItemData is { a_iSetGroup: var iGroupId }
        && WearsWholeSet(iGroupId, KQ_ItemGradeType.imperishability)
            ? GetAncientByGroupID(iGroupId)
            : null;

    public KQ_AncientForce? GetAncientByGroupID(int iGroupID) => m_dicAncientForce.GetValueOrDefault(iGroupID);

    /// <summary>For a set that has never been touched, an empty record that is not kept.</summary>
    public KQ_AncientForce AncientOrEmpty(int iGroupID) =>
        GetAncientByGroupID(iGroupID) ?? new KQ_AncientForce(iGroupID);

    /// <summary>The character's skill of that id; if it has none, it gets it unlearned.</summary>
    public KQ_CharSkillBase? HoldAncientSkill(int iSkillID)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iSkillID);
        if (!m_dicSKILLs.ContainsKey(iSkillID))
            AddSKILL(KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow), false);
        return m_dicSKILLs.GetValueOrDefault(iSkillID);
    }

    /// <summary>The level to which a category's passive lets the stats of its sets' skills rise.</summary>
    public static int AncientCapAt(int iPassiveLevel) =>
        iPassiveLevel * (int)KQ_FormulaData.GetAncientActiveUpgradeCOUNT() + 10;

    /// <summary>The level at which the stats of an ancient skill stop for now.</summary>
    public int GetAncientLevelCap(KQ_CharSkillBase vSkill)
    {
        var vGroup = KQ_GlobalChartMGR.a_inst.GetData<KQ_AncientSkillGroupData>(
            KQ_ChartType.Ancient_skillgroup,
            vSkill.a_iID
        );
        var eCategory = vGroup?.a_eCategoryID ?? KQ_InfluenceType.None;
        int iCap = vSkill.GetSkillGROUP() switch
        {
            KQ_SkillGroup.Active_Ancient when IsAncientPassive(eCategory) => AncientCapAt(
                m_dicSKILLs.GetValueOrDefault(AncientSets.PassiveSkillID(eCategory))?.GetSkillLevel(0) ?? 0
            ),
            KQ_SkillGroup.Active_Ancient => (int)KQ_FormulaData.GetAncientActiveLevelMAX(0),
            KQ_SkillGroup.Passive_Ancient_1 when !IsAncientPassive(KQ_InfluenceType.Final) => (int)
                KQ_FormulaData.GetAncientCategoryPassiveLevelMAX(),
            _ => int.MaxValue,
        };
        return Math.Min(iCap, vSkill.GetMaximumLevel());
    }

    /// <summary>A category's passive needs its five sets liberated, and the final one the other four open.</summary>
    public bool CanOpenAncientPassive(KQ_InfluenceType eType) =>
        eType == KQ_InfluenceType.Final
            ? m_eAncientPassive == AncientSets.AllCategoryPassives
            : !IsAncientPassive(eType)
                && AncientSets.IDsOf(this, eType).All(id => GetAncientByGroupID(id)?.a_bLiberate == true);

    public void ClearAncient() => m_dicAncientForce.Clear();

    public virtual void ParseAncientForceData(JsonNode? vData)
    {
        if (!IsOwnRow(vData, "ancient force"))
            return;

        var vRecord = new KQ_AncientForce(vData);
        m_dicAncientForce[vRecord.a_iSetGroupID] = vRecord;
    }

    /// <summary>True when that character wears all ten parts of this one's applied set, in any grade.</summary>
    public bool AncientForceCheck(KQ_CharacterDB? vCharacter) =>
        vCharacter != null && a_vAncientForce is { } vApplied && vCharacter.WearsWholeSet(vApplied.a_iSetGroupID, null);

    /// <summary>Only until the set is liberated, and not while it is with the hero or rests.</summary>
    public bool a_bCanCallSoul =>
        a_vAncientForce is { a_bLiberate: false }
        && (a_vBuffCMD.GetBuffDB((int)KQ_BuffID.AncientSoul)?.GetCool() ?? 0) <= 0;

    public virtual bool AncientForceItemCheck(KQ_CharacterDB? vCharacter) => vCharacter?.PerfectedAncientSet != null;

    /// <summary>
    /// Fills that character's ancient skill slot with the skill of its weapon's set if earned, else empties it.
    /// </summary>
    public KQ_CharSkillBase? AncientActiveCheck(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter == null)
            return null;

        var vEarned =
            vCharacter.PerfectedAncientSet is { a_bLiberate: true } vRecord
            && vCharacter.FindSKILL(KQ_AncientForce.ActiveSkillID(vRecord.a_iSetGroupID))
                is KQ_CharSkillBase { a_IsLearning: true } vSkill
                ? vSkill
                : null;
        vCharacter.EquipSkill(vEarned, KQ_SkillSLOT.ancient_Active);
        vEarned?.UpdateSTATs();
        return vEarned;
    }

    /// <summary>
    /// The applied set's progress in percent, as it would be with so many more parts and so much more tribute.
    /// </summary>
    public float GetAncientApplyingProgress(int iExtraItems, long lExtraTribute)
    {
        if (a_vAncientForce is not { } vApplied)
            return 0;
        if (vApplied.a_bLiberate)
            return 100;

        int iParts = iExtraItems + BitOperations.PopCount((uint)vApplied.a_eRegPart & ((1 << PartCount) - 1));
        long lTribute = lExtraTribute;
        foreach (int iAmount in vApplied.a_lResources)
            lTribute += iAmount;
        decimal dTributeDone = lTribute / (decimal)KQ_FormulaData.GetAncientSoulTributeCompleteCount();
        decimal dItemShare =
            (decimal)KQ_FormulaData.GetAncientSoulItemRatio() * 100 * Math.Min(1, iParts / (decimal)PartCount);
        decimal dTributeShare =
            (decimal)KQ_FormulaData.GetAncientSoulTributeRatio()
            * 100
            * Math.Min((decimal)KQ_FormulaData.GetAncientSoulBuffTributeMaxRatio(), dTributeDone);
        return CutToHundredths(dItemShare + dTributeShare);
    }

    /// <summary>The percent that the applied set's soul adds to experience and gold.</summary>
    public float GetAncientSoulBuffRatio()
    {
        decimal dGrown =
            (decimal)KQ_FormulaData.GetAncientSoulBuffCompleteRatio() * (decimal)GetAncientApplyingProgress(0, 0) / 100;
        decimal dRatio = Math.Min(
            (decimal)KQ_FormulaData.GetAncientSoulBuffMaxRatio(),
            (decimal)KQ_FormulaData.GetAncientSoulBuffBasicRatio() + dGrown
        );
        return CutToHundredths(dRatio * 100);
    }

    public bool IsAncientPassive(KQ_InfluenceType eType) => (m_eAncientPassive & AncientPassiveFlag(eType)) != 0;

    public KQ_AncientPassiveFlag AncientPassiveFlag(KQ_InfluenceType eType) =>
        eType is >= KQ_InfluenceType.Andarasa and <= KQ_InfluenceType.Final
            ? (KQ_AncientPassiveFlag)(1 << (eType - KQ_InfluenceType.Andarasa))
            : KQ_AncientPassiveFlag.none;

    // In decimals, or a float's error would cut 8.30 to 8.29.
    private static float CutToHundredths(decimal dValue) => (float)(Math.Truncate(dValue * 100) / 100);

    private bool WearsWholeSet(int iGroupId, KQ_ItemGradeType? eGrade)
    {
        var vWorn = GearOf(m_eGearSetID);
        foreach (var vGear in vWorn)
        {
            if (vGear?.a_vItemData?.a_iSetGroup != iGroupId || (eGrade != null && vGear.a_eGrade != eGrade))
                return false;
        }
        return !vWorn.IsEmpty;
    }
}
