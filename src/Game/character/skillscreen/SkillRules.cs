namespace Orvane.Game;

/// <summary>What can be done with a skill. The marks on the screen and the service's checks both go by this.</summary>
public static class SkillRules
{
    /// <summary>Stands in a skill row for a stat that is not in use.</summary>
    public const KQ_StatType UnusedStat = (KQ_StatType)254;

    public static int StatCount(this KQ_CharSkillBase vSkill) => vSkill.a_vCharSkillData?.a_eUseSTATs.Length ?? 0;

    public static KQ_StatType StatAt(this KQ_CharSkillBase vSkill, int iIndex) =>
        (uint)iIndex < vSkill.StatCount() ? vSkill.a_vCharSkillData!.a_eUseSTATs[iIndex] : UnusedStat;

    public static int MaxLevel(this KQ_CharSkillBase vSkill) => vSkill.a_vCharSkillData?.getMaximumSkillLevel() ?? 0;

    /// <summary>The stat has a next level, and a character of that level may pay for it with gold.</summary>
    public static bool IsRaiseInReach(this KQ_CharSkillBase vSkill, int iIndex, int iCharLevel) =>
        vSkill.StatAt(iIndex) != UnusedStat
        && vSkill.GetSkillLevel(iIndex) < vSkill.MaxLevel()
        && iCharLevel >= vSkill.a_vCharSkillData!.getNeedCharLevel(vSkill.GetSkillLevel(iIndex));

    public static bool CanLearn(this KQ_CharSkillBase vSkill, int iCharLevel) =>
        !vSkill.a_IsLearning && iCharLevel >= vSkill.a_vCharSkillData?.a_iCanLearnLevel;

    public static bool CanRaise(this KQ_CharSkillBase vSkill, int iCharLevel) =>
        vSkill.a_IsLearning && Enumerable.Range(0, vSkill.StatCount()).Any(i => vSkill.IsRaiseInReach(i, iCharLevel));

    /// <summary>What a stat would be at another level. The skill itself stays as it is.</summary>
    public static int ValueAtLevel(this KQ_CharSkillBase vSkill, int iIndex, int iLevel)
    {
        if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vSkill.a_vCharSkillData) is not { a_iSkillLevel: { } vLevels } vPreview)
            return 0;

        vSkill.a_iSkillLevel?.CopyTo(vLevels, 0);
        vLevels[iIndex] = iLevel;
        (vPreview as KQ_ItemSkill)?.a_iItemCoreLevel = (vSkill as KQ_ItemSkill)?.a_iItemCoreLevel ?? 0;
        vPreview.UpdateSTATs();
        return vPreview.GetSTAT(vSkill.StatAt(iIndex));
    }
}
