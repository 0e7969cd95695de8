namespace Orvane.Game;

// The hero's progress with ancient sets, and the bonuses for equipping a complete one.
public partial class KQ_CharacterDB
{
    /// <summary>Progress by the id of the set. Only has sets that the player has begun.</summary>
    public readonly OrderedDictionary<int, KQ_AncientForce> m_dicAncientForce = [];

    /// <summary>The passive skills that the player has unlocked.</summary>
    public KQ_AncientPassiveFlag m_eAncientPassive;

    public OrderedDictionary<int, KQ_AncientForce> a_dicAncientForce => m_dicAncientForce;
    public KQ_AncientPassiveFlag a_eAncientPassive
    {
        get => m_eAncientPassive;
        set => m_eAncientPassive = value;
    }

    /// <summary>The set that the player has selected for the hero, or null.</summary>
    public KQ_AncientForce? a_vAncientForce
    {
        get
        {
            foreach (var (_, vSet) in m_dicAncientForce)
            {
                if (vSet.a_bApplying)
                    return vSet;
            }

            return null;
        }
    }

    /// <summary>The set of which the hero has equipped all ten parts in the highest grade, or null.</summary>
    private KQ_AncientForce? PerfectedAncientSet
    {
        get
        {
            if (GetGearItem(KQ_EquipPart.weapon)?.a_vItemData is not { } vWeaponRow)
                return null;

            var isPerfect = HasEquippedSet(vWeaponRow.a_iSetGroup, KQ_ItemGradeType.imperishability);
            return isPerfect ? GetAncientByGroupID(vWeaponRow.a_iSetGroup) : null;
        }
    }

    /// <summary>Returns null for a set that the player has not begun.</summary>
    public KQ_AncientForce? GetAncientByGroupID(int iGroupID) => m_dicAncientForce.GetValueOrDefault(iGroupID);

    /// <summary>
    /// Returns the progress with a set. For a set that the player has not begun, this is a new, empty object.
    /// </summary>
    public KQ_AncientForce GetAncientProgress(int iGroupID) =>
        GetAncientByGroupID(iGroupID) ?? new KQ_AncientForce(iGroupID);

    /// <summary>
    /// Returns an ancient skill of the hero. If the hero does not have it, adds it first, without learning it.
    /// </summary>
    public KQ_CharSkillBase? GetOrAddAncientSkill(int iSkillID)
    {
        if (!m_dicSKILLs.ContainsKey(iSkillID))
        {
            var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iSkillID);
            AddSKILL(KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow), bOverwrite: false);
        }

        return m_dicSKILLs.GetValueOrDefault(iSkillID);
    }

    /// <summary>
    /// Returns the highest level of a set's active skill. It depends on the level of the lineage's passive skill.
    /// </summary>
    public static int GetCapForPassiveLevel(int iPassiveLevel)
    {
        const int CapWithoutPassive = 10;
        return CapWithoutPassive + iPassiveLevel * (int)KQ_FormulaData.GetAncientActiveUpgradeCOUNT();
    }

    /// <summary>
    /// Returns how far an ancient skill can be levelled up now. Each set has an active skill, and each group of sets,
    /// called lineage, has a passive one.
    /// </summary>
    public int GetAncientLevelCap(KQ_CharSkillBase vSkill)
    {
        var iMaxLevel = vSkill.GetMaximumLevel();
        var isFinalPassiveUnlocked = IsAncientPassive(KQ_InfluenceType.Final);
        switch (vSkill.GetSkillGROUP())
        {
            // The level of the lineage's passive skill limits the active skills of its sets.
            case KQ_SkillGroup.Active_Ancient:
                return Math.Min(GetActiveSkillCap(vSkill.a_iID), iMaxLevel);

            // The passive skill of a lineage can only reach its last levels with the final passive skill.
            case KQ_SkillGroup.Passive_Ancient_1 when !isFinalPassiveUnlocked:
                return Math.Min((int)KQ_FormulaData.GetAncientCategoryPassiveLevelMAX(), iMaxLevel);

            default:
                return iMaxLevel;
        }
    }

    /// <summary>
    /// Returns the highest level of an ancient set's active skill. Each group of sets, called lineage, has a passive
    /// skill, whose levels raise it.
    /// </summary>
    private int GetActiveSkillCap(int iSkillID)
    {
        var eLineage = GetLineageOfSkill(iSkillID);
        var isPassiveUnlocked = IsAncientPassive(eLineage);
        if (!isPassiveUnlocked)
            return AncientSets.ActiveLevelCapWithoutPassive;

        var vPassive = m_dicSKILLs.GetValueOrDefault(AncientSets.GetPassiveSkillID(eLineage));
        return GetCapForPassiveLevel(vPassive?.GetSkillLevel(iIndex: 0) ?? 0);
    }

    private static KQ_InfluenceType GetLineageOfSkill(int iSkillID)
    {
        const KQ_ChartType eChart = KQ_ChartType.Ancient_skillgroup;
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_AncientSkillGroupData>(eChart, iSkillID);
        return vRow?.a_eCategoryID ?? KQ_InfluenceType.None;
    }

    /// <summary>
    /// Returns true if the player can unlock a passive skill. For that of a lineage, the skills of all its five sets
    /// must be unlocked. For the final one, the passive skills of all lineages must be unlocked.
    /// </summary>
    public bool CanOpenAncientPassive(KQ_InfluenceType eType)
    {
        if (eType == KQ_InfluenceType.Final)
            return m_eAncientPassive == AncientSets.AllCategoryPassives;

        if (IsAncientPassive(eType))
            return false;

        return AncientSets.GetSetIDs(this, eType).All(id => GetAncientByGroupID(id)?.a_bLiberate == true);
    }

    public void ClearAncient() => m_dicAncientForce.Clear();

    /// <summary>Reads the progress with a set. Ignores rows of other heroes.</summary>
    public virtual void ParseAncientForceData(JsonNode? vData)
    {
        if (!IsOwnRow(vData, "ancient force"))
            return;

        var vSet = new KQ_AncientForce(vData);
        m_dicAncientForce[vSet.a_iSetGroupID] = vSet;
    }

    /// <summary>True if the hero has equipped all ten parts of their selected ancient set.</summary>
    public bool HasWholeAncientSet => AncientForceCheck(this);

    /// <summary>Returns true if a hero has equipped all ten parts of the set that this hero has selected.</summary>
    public bool AncientForceCheck(KQ_CharacterDB? vCharacter) =>
        vCharacter != null
        && a_vAncientForce is { } vApplied
        && vCharacter.HasEquippedSet(vApplied.a_iSetGroupID, eGrade: null);

    /// <summary>
    /// True if the player can summon the soul of the selected set, which is a buff. This is not possible while the buff
    /// is active or cools down, nor after the skill of the set was unlocked.
    /// </summary>
    public bool a_bCanCallSoul =>
        a_vAncientForce is { a_bLiberate: false }
        && (a_vBuffCMD.GetBuffDB((int)KQ_BuffID.AncientSoul)?.GetCool() ?? 0) <= 0;

    /// <summary>Returns true if a hero has equipped all ten parts of an ancient set in the highest grade.</summary>
    public virtual bool AncientForceItemCheck(KQ_CharacterDB? vCharacter) => vCharacter?.PerfectedAncientSet != null;

    /// <summary>Equips the ancient skill that a hero can use now, or empties its slot if there is none.</summary>
    /// <returns>The skill, or null.</returns>
    public KQ_CharSkillBase? AncientActiveCheck(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter == null)
            return null;

        var vSkill = vCharacter.FindUsableAncientSkill();
        vCharacter.EquipSkill(vSkill, KQ_SkillSLOT.ancient_Active);
        vSkill?.UpdateSTATs();
        return vSkill;
    }

    /// <summary>
    /// Returns the skill of the ancient set of which the hero has equipped all ten items in the highest grade. Null if
    /// there is no such set, or if its skill is not unlocked.
    /// </summary>
    private KQ_CharSkillBase? FindUsableAncientSkill()
    {
        if (PerfectedAncientSet is not { a_bLiberate: true } vSet)
            return null;

        var vSkill = FindSKILL(KQ_AncientForce.GetActiveSkillID(vSet.a_iSetGroupID)) as KQ_CharSkillBase;
        return vSkill is { a_IsLearning: true } ? vSkill : null;
    }

    /// <summary>
    /// Returns how much the player has done for the selected ancient set, in percent. They register the ten items of
    /// the set and offer tributes, and both count for a part of the progress.
    /// </summary>
    /// <param name="iExtraItems">Items to count in addition, to show how the progress would change.</param>
    /// <param name="lExtraTribute">Tributes to count in addition.</param>
    public float GetAncientApplyingProgress(int iExtraItems, long lExtraTribute)
    {
        if (a_vAncientForce is not { } vSelected)
            return 0;

        if (vSelected.a_bLiberate)
            return 100;

        var iItems = BitOperations.PopCount((uint)(vSelected.a_eRegPart & AncientSets.AllParts)) + iExtraItems;
        var lTributes = lExtraTribute;
        foreach (var iAmount in vSelected.a_lResources)
            lTributes += iAmount;

        return CutToHundredths(GetPercentForItems(iItems) + GetPercentForTributes(lTributes));
    }

    /// <summary>Returns how much registered items add to the progress with a set.</summary>
    private static decimal GetPercentForItems(int iItems)
    {
        var dProgress = Math.Min(1, iItems / (decimal)PartCount);
        return (decimal)KQ_FormulaData.GetAncientSoulItemRatio() * 100 * dProgress;
    }

    /// <summary>Returns how much offered tributes add to the progress with a set.</summary>
    private static decimal GetPercentForTributes(long lTributes)
    {
        var dMaxProgress = (decimal)KQ_FormulaData.GetAncientSoulBuffTributeMaxRatio();
        var dProgress = lTributes / (decimal)KQ_FormulaData.GetAncientSoulTributeCompleteCount();
        return (decimal)KQ_FormulaData.GetAncientSoulTributeRatio() * 100 * Math.Min(dMaxProgress, dProgress);
    }

    /// <summary>
    /// Returns the percentage that the soul of the selected set adds to experience and gold. It grows with the
    /// progress.
    /// </summary>
    public float GetAncientSoulBuffRatio()
    {
        var dProgress = (decimal)GetAncientApplyingProgress(iExtraItems: 0, lExtraTribute: 0) / 100;
        var dRatio =
            (decimal)KQ_FormulaData.GetAncientSoulBuffBasicRatio()
            + (decimal)KQ_FormulaData.GetAncientSoulBuffCompleteRatio() * dProgress;
        var dLimited = Math.Min((decimal)KQ_FormulaData.GetAncientSoulBuffMaxRatio(), dRatio);
        return CutToHundredths(dLimited * 100);
    }

    /// <summary>Returns true if the player has unlocked a passive skill.</summary>
    public bool IsAncientPassive(KQ_InfluenceType eType) => (m_eAncientPassive & AncientPassiveFlag(eType)) != 0;

    public KQ_AncientPassiveFlag AncientPassiveFlag(KQ_InfluenceType eType) =>
        eType is >= KQ_InfluenceType.Andarasa and <= KQ_InfluenceType.Final
            ? (KQ_AncientPassiveFlag)(1 << (eType - KQ_InfluenceType.Andarasa))
            : KQ_AncientPassiveFlag.none;

    /// <summary>
    /// Removes all but two decimal places. The value is a decimal, because the error of a float could turn 8.30 into
    /// 8.29.
    /// </summary>
    private static float CutToHundredths(decimal dValue) => (float)(Math.Truncate(dValue * 100) / 100);

    /// <summary>Returns true if all ten equipped items belong to a set.</summary>
    /// <param name="eGrade">The grade that they must have. Null for any grade.</param>
    private bool HasEquippedSet(int iGroupID, KQ_ItemGradeType? eGrade)
    {
        // Empty if no gear set is selected.
        var vEquipped = GetEquippedGear(m_eGearSetID);
        if (vEquipped.IsEmpty)
            return false;

        foreach (var vGear in vEquipped)
        {
            if (vGear?.a_vItemData?.a_iSetGroup != iGroupID)
                return false;

            if (eGrade != null && vGear.a_eGrade != eGrade)
                return false;
        }

        return true;
    }
}
