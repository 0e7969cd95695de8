namespace Orvane.Game;

/// <summary>What a guild adds to the experience of growth, both in percent.</summary>
public readonly record struct GrowthBonus(float Skill, float Territory)
{
    public static KQ_GuildSkillKind SkillFor(KQ_ItemTabType eTab) => (KQ_GuildSkillKind)((int)eTab + 1);

    public static float PerLevel(KQ_ItemTabType eTab) =>
        KQ_GuildChartDataMgr.m_dicGuildSkillDATA.GetValueOrDefault(SkillFor(eTab))?.a_fPerLevel ?? 0;

    public long AddTo(long lEXP) => lEXP + (long)(lEXP * (Skill + Territory)) / 100;
}

/// <summary>
/// What feeding items to another costs and gives. The panel, the organiser and the service all count with this.
/// </summary>
public static class Growth
{
    public const int MostMaterials = 10;

    public static bool CanGrow(KQ_ItemBase vItem) => vItem.a_iUpgrade < vItem.a_iMaxUpgrade;

    /// <summary>The target's grade sets the price, and the material's row the rate.</summary>
    public static int Price(KQ_ItemBase vTarget, KQ_ItemBase vMaterial, bool bOdin) =>
        Smithing.AtRateOf(
            vMaterial,
            bOdin ? Smithing.GradeOf(vTarget).a_iCashLevelupCost : Smithing.GradeOf(vTarget).a_iLevelupCost
        );

    public static int Price(KQ_ItemBase vTarget, IEnumerable<KQ_ItemBase> vMaterials, bool bOdin) =>
        vMaterials.Sum(vMaterial => Price(vTarget, vMaterial, bOdin));

    public static long ExperienceOf(KQ_ItemBase vMaterial) =>
        KQ_CoreLevelData.GetCoreLevelData(vMaterial.GetItemCoreLevel(true))?.a_lMatEXP ?? 0;

    public static long ExperienceOf(IEnumerable<KQ_ItemBase> vMaterials, GrowthBonus vBonus) =>
        vBonus.AddTo(vMaterials.Sum(ExperienceOf));

    /// <summary>The experience that takes the item from its level to the next.</summary>
    public static long Threshold(KQ_ItemBase vItem) =>
        KQ_CoreLevelData.GetCoreLevelData(vItem.GetItemCoreLevel(false))?.a_lTotalEXP ?? 0;

    /// <summary>
    /// Below the high grades it takes several levels to raise the stats. Null when no level up to the cap does.
    /// </summary>
    public static int? NextStrongerLevel(KQ_ItemBase vItem)
    {
        var vGrown = vItem.BareCopy();
        while (CanGrow(vGrown) && vGrown.GetCoreLevel() == vItem.GetCoreLevel())
            vGrown.a_iUpgrade++;
        return vGrown.GetCoreLevel() == vItem.GetCoreLevel() ? null : vGrown.a_iUpgrade;
    }

    /// <summary>Raises level and experience, but computes no stats. What goes beyond the cap is lost.</summary>
    public static void AddExperience(KQ_ItemBase vItem, long lEXP)
    {
        vItem.a_lEXP += lEXP;
        while (CanGrow(vItem) && Threshold(vItem) is > 0 and var lNeeded && vItem.a_lEXP >= lNeeded)
        {
            vItem.a_lEXP -= lNeeded;
            vItem.a_iUpgrade++;
        }

        if (!CanGrow(vItem))
            vItem.a_lEXP = 0;
    }
}
