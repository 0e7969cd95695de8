namespace Orvane.Game;

/// <summary>Rules for learning and levelling up skills. Both the skill screen and the service use them.</summary>
public static class SkillRules
{
    /// <summary>Value in the skill table for a stat that the skill does not have.</summary>
    public const KQ_StatType UnusedStat = (KQ_StatType)254;

    /// <summary>Returns the number of stats in the skill's row. Some of them may be unused.</summary>
    public static int StatCount(this KQ_CharSkillBase vSkill) => vSkill.a_vCharSkillData?.a_eUseSTATs.Length ?? 0;

    /// <summary>Returns one of the skill's stats, or <see cref="UnusedStat"/> if there is none at the index.</summary>
    public static KQ_StatType StatAt(this KQ_CharSkillBase vSkill, int iIndex)
    {
        var bExists = iIndex >= 0 && iIndex < vSkill.StatCount();
        return bExists ? vSkill.a_vCharSkillData!.a_eUseSTATs[iIndex] : UnusedStat;
    }

    /// <summary>Returns the highest level that the stats of the skill can reach.</summary>
    public static int GetMaximumLevel(this KQ_CharSkillBase vSkill) =>
        vSkill.a_vCharSkillData?.getMaximumSkillLevel() ?? 0;

    /// <summary>
    /// Returns the hero's level from which the next level of a stat costs gold. Returns 0 at the highest level, like
    /// the two methods below.
    /// </summary>
    public static int GetNeedLevel(this KQ_CharSkillBase vSkill, int iIndex) =>
        vSkill.a_vCharSkillData?.getNeedCharLevel(vSkill.GetSkillLevel(iIndex)) ?? 0;

    /// <summary>Returns the price of the next level in gold.</summary>
    public static int GetNeedGold(this KQ_CharSkillBase vSkill, int iIndex) =>
        vSkill.a_vCharSkillData?.getCostGold(vSkill.GetSkillLevel(iIndex)) ?? 0;

    /// <summary>Returns the price of the next level in odin.</summary>
    public static int GetNeedOdin(this KQ_CharSkillBase vSkill, int iIndex) =>
        vSkill.a_vCharSkillData?.getCostOdin(vSkill.GetSkillLevel(iIndex)) ?? 0;

    /// <summary>Returns true if a hero of this level can level up the stat for gold.</summary>
    public static bool CalcStatCanLearning(this KQ_CharSkillBase vSkill, int iIndex, int iCharLevel) =>
        vSkill.StatAt(iIndex) != UnusedStat
        && vSkill.GetSkillLevel(iIndex) < vSkill.GetMaximumLevel()
        && iCharLevel >= vSkill.GetNeedLevel(iIndex);

    /// <summary>Returns true if a hero of this level can learn the skill for gold.</summary>
    public static bool CanLearn(this KQ_CharSkillBase vSkill, int iCharLevel) =>
        !vSkill.a_IsLearning && iCharLevel >= vSkill.a_vCharSkillData?.a_iCanLearnLevel;

    /// <summary>Returns true if a hero of this level can level up one of the skill's stats for gold.</summary>
    public static bool CanSTATUP(this KQ_CharSkillBase vSkill, int iCharLevel) =>
        vSkill.a_IsLearning
        && Enumerable.Range(0, vSkill.StatCount()).Any(i => vSkill.CalcStatCanLearning(i, iCharLevel));

    /// <summary>Returns the value that a stat of the skill would have at a level. The skill does not change.</summary>
    public static int GetValueAtLevel(this KQ_CharSkillBase vSkill, int iIndex, int iLevel)
    {
        var vCopy = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vSkill.a_vCharSkillData);
        if (vCopy?.a_iSkillLevel is not { } vLevels)
            return 0;

        vSkill.a_iSkillLevel?.CopyTo(vLevels, 0);
        vLevels[iIndex] = iLevel;

        // The skill of a weapon also depends on the weapon's level.
        if (vCopy is KQ_ItemSkill vWeaponSkill)
            vWeaponSkill.a_iItemCoreLevel = (vSkill as KQ_ItemSkill)?.a_iItemCoreLevel ?? 0;

        vCopy.UpdateSTATs();
        return vCopy.GetSTAT(vSkill.StatAt(iIndex));
    }
}
