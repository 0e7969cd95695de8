using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game;

/// <summary>Result codes with which the service replies to moving an option. 0 means that it was moved.</summary>
public static class OptionTransferResult
{
    /// <summary>The player has paid, but the attempt has failed.</summary>
    public const int Failed = -100;

    /// <summary>The two items are of different kinds, or the grade of the material is too low.</summary>
    public const int ItemsDoNotMatch = -101;

    /// <summary>The item would have two options for the same stat.</summary>
    public const int StatAlreadyPresent = -102;

    /// <summary>The player has not enough odin.</summary>
    public const int NotEnoughOdin = -103;

    /// <summary>The hero does not have one of the items.</summary>
    public const int NotOwned = -30;
}

/// <summary>
/// Rules for combining, upgrading and transcending items, and for moving options. Both the game and the service use
/// them.
/// </summary>
public static class Smithing
{
    /// <summary>The highest level of an item that was never transcended.</summary>
    public const int BaseMaxLevel = 20;

    /// <summary>How often an item can be transcended.</summary>
    public const int MaxTranscendence = 10;

    /// <summary>Returns the row of the item's grade, which has the prices of the smithy.</summary>
    public static KQ_ItemGradeData GetGradeRow(KQ_ItemBase vItem) =>
        KQ_ItemGradeData.GetItemGradeData(vItem.a_eGrade) ?? new();

    /// <summary>Returns a price after applying the factor that the item's row has for it.</summary>
    public static int ApplyPriceFactor(KQ_ItemBase vItem, int iCost) =>
        (int)(iCost * (vItem.a_vItemData?.a_fCostRate ?? 0));

    /// <summary>Returns true if the item can be combined with another one.</summary>
    public static bool CanMix(KQ_ItemBase vItem) =>
        vItem.a_eGrade == imperishability || vItem.a_iUpgrade >= BaseMaxLevel;

    /// <summary>Returns true if the two items can be combined. They must have the same kind and grade.</summary>
    public static bool CanMix(KQ_ItemBase vTarget, KQ_ItemBase vMaterial) =>
        CanMix(vTarget)
        && CanMix(vMaterial)
        && vTarget.a_eGrade == vMaterial.a_eGrade
        && IsSameKind(vTarget, vMaterial);

    /// <summary>
    /// Returns the grade of the item that two items of a grade make. This is the next grade. For two items of the
    /// highest grade, it is the one below.
    /// </summary>
    public static KQ_ItemGradeType GetMixedGrade(KQ_ItemGradeType eGrade) =>
        eGrade == imperishability ? mythology : eGrade + 1;

    public static int GetMixPrice(KQ_ItemBase vTarget) => ApplyPriceFactor(vTarget, GetGradeRow(vTarget).a_iMixCost);

    /// <summary>Returns true if the item can be upgraded to the next grade.</summary>
    public static bool CanAdvance(KQ_ItemBase vItem) =>
        vItem.a_iUpgrade >= BaseMaxLevel && vItem.a_eGrade < imperishability;

    public static int GetAdvancePrice(KQ_ItemBase vTarget) =>
        ApplyPriceFactor(vTarget, GetGradeRow(vTarget).a_iGradeupCost);

    /// <summary>Upgrades the item to the next grade, at level 1. The caller must update the stats.</summary>
    public static void Advance(KQ_ItemBase vItem)
    {
        vItem.a_eGrade++;
        vItem.a_iUpgrade = 1;
        vItem.a_lEXP = 0;
    }

    /// <summary>
    /// Returns true if the item can be transcended. It must have the highest grade and the highest level.
    /// </summary>
    public static bool CanTranscend(KQ_ItemBase vItem) =>
        vItem.a_eGrade == imperishability && !Growth.CanGrow(vItem) && vItem.a_iTranscendence < MaxTranscendence;

    /// <summary>
    /// Returns true if the target can be transcended with the material. Both must belong to the same item set.
    /// </summary>
    public static bool CanTranscend(KQ_ItemBase vTarget, KQ_ItemBase vMaterial) =>
        CanTranscend(vTarget)
        && vMaterial.a_eGrade == imperishability
        && vMaterial.a_vItemData?.a_iSetGroup == vTarget.a_vItemData?.a_iSetGroup;

    public static int GetTranscendPrice(KQ_ItemBase vTarget) =>
        ApplyPriceFactor(vTarget, GetGradeRow(vTarget).a_iTranscendCost);

    /// <summary>Returns true if both items are, for example, helmets.</summary>
    public static bool IsSameKind(KQ_ItemBase vOne, KQ_ItemBase vOther) =>
        vOne.a_vItemData != null && vOne.a_vItemData.a_eKind == vOther.a_vItemData?.a_eKind;

    /// <summary>
    /// Returns true if an option for the stat can be put at an index. An item can have only one option for each stat,
    /// so an option for the same stat must be the one that is replaced.
    /// </summary>
    /// <param name="iRow">Index of the option to replace, or the number of options to add one.</param>
    public static bool CanTakeOption(KQ_ItemBase vBase, int iRow, KQ_StatType eStat)
    {
        var iSameStat = vBase.a_dicItemOptions.IndexOf(eStat);
        return iSameStat < 0 || iSameStat == iRow;
    }

    /// <summary>
    /// Gives an item a copy of an option. The copy has the same rating, but its value depends on the item.
    /// </summary>
    /// <param name="iRow">Index of the option to replace. If there is none, the option is added.</param>
    public static void SetOption(KQ_ItemBase vBase, int iRow, KQ_ItemOptionBase vOption)
    {
        var vCopy = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(
            vOption.a_vItemOptionData,
            vBase.a_vItemData,
            vOption.a_fOptionRating
        );
        var eStat = vOption.a_vItemOptionData!.a_eStatType;
        if (iRow < vBase.a_dicItemOptions.Count)
            vBase.a_dicItemOptions.SetAt(iRow, eStat, vCopy);
        else
            vBase.a_dicItemOptions.Add(eStat, vCopy);
    }

    /// <summary>
    /// Returns a copy of an item, to show how the item was before or how it would become. Changes of the copy do not
    /// affect the item.
    /// </summary>
    /// <param name="change">Changes the copy before its stats are calculated.</param>
    public static KQ_GearItem Copy(this KQ_ItemBase vItem, Action<KQ_GearItem>? change = null)
    {
        const int AfterLast = int.MaxValue;
        var vCopy = vItem.CopyWithoutStats();
        foreach (var (_, vOption) in vItem.a_dicItemOptions)
            SetOption(vCopy, AfterLast, vOption);

        change?.Invoke(vCopy);
        vCopy.UpdateSTATs();
        return vCopy;
    }

    /// <summary>
    /// Returns a copy without options and stats. This is enough to calculate levels, and faster than
    /// <see cref="Copy"/>.
    /// </summary>
    public static KQ_GearItem CopyWithoutStats(this KQ_ItemBase vItem) =>
        new()
        {
            m_vItemData = vItem.a_vItemData,
            a_lGUID = vItem.a_lGUID,
            a_eGrade = vItem.a_eGrade,
            a_iUpgrade = vItem.a_iUpgrade,
            a_lEXP = vItem.a_lEXP,
            a_iReinforce = vItem.a_iReinforce,
            a_iTranscendence = vItem.a_iTranscendence,
        };
}
