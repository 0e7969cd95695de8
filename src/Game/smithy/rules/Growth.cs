namespace Orvane.Game;

/// <summary>Bonuses of the player's guild on the experience that materials give, in percent.</summary>
/// <param name="Skill">Bonus from the guild skill for this kind of item.</param>
/// <param name="Territory">Bonus from the player's rank in last week's guild war.</param>
public readonly record struct GrowthBonus(float Skill, float Territory)
{
    /// <summary>Returns the guild skill that gives the bonus for the items of a tab.</summary>
    public static KQ_GuildSkillKind GetGuildSkill(KQ_ItemTabType eTab) => (KQ_GuildSkillKind)((int)eTab + 1);

    /// <summary>Returns the bonus for each level of the guild skill.</summary>
    public static float GetBonusPerLevel(KQ_ItemTabType eTab) =>
        KQ_GuildChartDataMgr.m_dicGuildSkillDATA.GetValueOrDefault(GetGuildSkill(eTab))?.a_fPerLevel ?? 0;

    /// <summary>Adds both bonuses to an amount of experience, and returns the sum.</summary>
    public long AddTo(long lEXP) => lEXP + (long)(lEXP * (Skill + Territory)) / 100;
}

/// <summary>
/// Rules for levelling up items: what materials cost, and how much experience they give. Both the game and the service
/// use them.
/// </summary>
public static class Growth
{
    /// <summary>Highest number of materials for one level-up.</summary>
    public const int MaxMaterials = 10;

    /// <summary>Returns true if the item has not reached its highest level.</summary>
    public static bool CanGrow(KQ_ItemBase vItem) => vItem.a_iUpgrade < vItem.a_iMaxUpgrade;

    /// <summary>
    /// Returns the price for using one material. It depends on the grade of the target and on the row of the material.
    /// </summary>
    /// <param name="bOdin">True for the price in odin, false for the one in gold.</param>
    public static int GetPrice(KQ_ItemBase vTarget, KQ_ItemBase vMaterial, bool bOdin)
    {
        var vGrade = Smithing.GetGradeRow(vTarget);
        return Smithing.ApplyPriceFactor(vMaterial, bOdin ? vGrade.a_iCashLevelupCost : vGrade.a_iLevelupCost);
    }

    /// <summary>Returns the price for using all materials.</summary>
    public static int GetPrice(KQ_ItemBase vTarget, IEnumerable<KQ_ItemBase> vMaterials, bool bOdin) =>
        vMaterials.Sum(vMaterial => GetPrice(vTarget, vMaterial, bOdin));

    /// <summary>Returns the experience that a material gives without bonuses.</summary>
    public static long GetMaterialExperience(KQ_ItemBase vMaterial) =>
        KQ_CoreLevelData.GetCoreLevelData(vMaterial.GetItemCoreLevel(bComplete: true))?.a_lMatEXP ?? 0;

    /// <summary>Returns the experience that all materials give, with the bonuses.</summary>
    public static long GetMaterialExperience(IEnumerable<KQ_ItemBase> vMaterials, GrowthBonus vBonus) =>
        vBonus.AddTo(vMaterials.Sum(GetMaterialExperience));

    /// <summary>
    /// Returns the experience that the item needs for the next level. 0 if the table has no such level.
    /// </summary>
    public static long GetExperienceForNextLevel(KQ_ItemBase vItem) =>
        KQ_CoreLevelData.GetCoreLevelData(vItem.GetItemCoreLevel(bComplete: false))?.a_lTotalEXP ?? 0;

    /// <summary>
    /// Returns the next level at which the stats of the item become higher. Items of low grades need several levels for
    /// that. Returns null if the stats stay the same up to the highest level.
    /// </summary>
    public static int? FindLevelWithHigherStats(KQ_ItemBase vItem)
    {
        var vPreview = vItem.CopyWithoutStats();
        while (CanGrow(vPreview))
        {
            vPreview.a_iUpgrade++;
            if (vPreview.GetCoreLevel() != vItem.GetCoreLevel())
                return vPreview.a_iUpgrade;
        }

        return null;
    }

    /// <summary>
    /// Adds experience to an item, and raises its level. At the highest level, the rest is lost. The caller must update
    /// the stats.
    /// </summary>
    public static void AddExperience(KQ_ItemBase vItem, long lEXP)
    {
        vItem.a_lEXP += lEXP;
        while (CanGrow(vItem))
        {
            var lNeeded = GetExperienceForNextLevel(vItem);

            // 0 means that the table has no next level.
            if (lNeeded <= 0 || vItem.a_lEXP < lNeeded)
                return;

            vItem.a_lEXP -= lNeeded;
            vItem.a_iUpgrade++;
        }

        vItem.a_lEXP = 0;
    }
}
