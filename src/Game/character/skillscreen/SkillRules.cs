namespace Orvane.Game;

/// <summary>What can be done with a skill. The marks on the screen and the service's checks both go by this.</summary>
public static class SkillRules
{
    /// <summary>Stands in a skill row for a stat that is not in use.</summary>
    public const KQ_StatType UnusedStat = (KQ_StatType)254;

    public static int StatCount(this KQ_CharSkillBase vSkill) => vSkill.a_vCharSkillData?.a_eUseSTATs.Length ?? 0;

    public static KQ_StatType StatAt(this KQ_CharSkillBase vSkill, int iIndex) =>
        (uint)iIndex < vSkill.StatCount() ? vSkill.a_vCharSkillData!.a_eUseSTATs[iIndex] : UnusedStat;

    public static int GetMaximumLevel(this KQ_CharSkillBase vSkill) =>
        vSkill.a_vCharSkillData?.getMaximumSkillLevel() ?? 0;

    /// <summary>
    /// The character level from which a stat's next level costs gold. All three are 0 where there is no next level.
    /// </summary>
    public static int GetNeedLevel(this KQ_CharSkillBase vSkill, int iIndex) =>
        vSkill.a_vCharSkillData?.getNeedCharLevel(vSkill.GetSkillLevel(iIndex)) ?? 0;

    public static int GetNeedGold(this KQ_CharSkillBase vSkill, int iIndex) =>
        vSkill.a_vCharSkillData?.getCostGold(vSkill.GetSkillLevel(iIndex)) ?? 0;

    public static int GetNeedOdin(this KQ_CharSkillBase vSkill, int iIndex) =>
        vSkill.a_vCharSkillData?.getCostOdin(vSkill.GetSkillLevel(iIndex)) ?? 0;

    /// <summary>The stat has a next level, and a character of that level may pay for it with gold.</summary>
    public static bool CalcStatCanLearning(this KQ_CharSkillBase vSkill, int iIndex, int iCharLevel) =>
        vSkill.StatAt(iIndex) != UnusedStat
        && vSkill.GetSkillLevel(iIndex) < vSkill.GetMaximumLevel()
        && iCharLevel >= vSkill.GetNeedLevel(iIndex);

    public static bool CanLearn(this KQ_CharSkillBase vSkill, int iCharLevel) =>
        !vSkill.a_IsLearning && iCharLevel >= vSkill.a_vCharSkillData?.a_iCanLearnLevel;

    public static bool CanSTATUP(this KQ_CharSkillBase vSkill, int iCharLevel) =>
        vSkill.a_IsLearning
        && Enumerable.Range(0, vSkill.StatCount()).Any(i => vSkill.CalcStatCanLearning(i, iCharLevel));

    /// <summary>What a stat would be at another level. The skill itself stays as it is.</summary>
    public static int ValueAtLevel(this KQ_CharSkillBase vSkill, int iIndex, int iLevel)
    {
        if (
            KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vSkill.a_vCharSkillData)
            is not { a_iSkillLevel: { } vLevels } vPreview
        )
        {
            return 0;
        }

        vSkill.a_iSkillLevel?.CopyTo(vLevels, 0);
        vLevels[iIndex] = iLevel;
        (vPreview as KQ_ItemSkill)?.a_iItemCoreLevel = (vSkill as KQ_ItemSkill)?.a_iItemCoreLevel ?? 0;
        vPreview.UpdateSTATs();
        return vPreview.GetSTAT(vSkill.StatAt(iIndex));
    }
}
