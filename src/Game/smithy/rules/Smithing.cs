using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game;

/// <summary>How an option transfer ends, where that is not 0.</summary>
public static class OptionTransferResult
{
    public const int Failed = -100;
    public const int Unfit = -101;
    public const int HeldTwice = -102;
    public const int LacksOdin = -103;
    public const int NotOwned = -30;
}

/// <summary>Which items can be mixed, advanced, transcended or given an option, and at what price.</summary>
public static class Smithing
{
    /// <summary>The level cap of an item that has not been transcended.</summary>
    public const int BaseMaxLevel = 20;

    public const int MostTranscendence = 10;

    public static KQ_ItemGradeData GradeOf(KQ_ItemBase vItem) =>
        KQ_ItemGradeData.GetItemGradeData(vItem.a_eGrade) ?? new();

    public static int AtRateOf(KQ_ItemBase vItem, int iCost) => (int)(iCost * (vItem.a_vItemData?.a_fCostRate ?? 0));

    public static bool CanMix(KQ_ItemBase vItem) =>
        vItem.a_eGrade == imperishability || vItem.a_iUpgrade >= BaseMaxLevel;

    public static bool CanMix(KQ_ItemBase vTarget, KQ_ItemBase vMaterial) =>
        CanMix(vTarget)
        && CanMix(vMaterial)
        && vTarget.a_eGrade == vMaterial.a_eGrade
        && IsSameKind(vTarget, vMaterial);

    /// <summary>
    /// The top grade has none above it, so two such items are combined into a fresh one of the grade below.
    /// </summary>
    public static KQ_ItemGradeType MixedGrade(KQ_ItemGradeType eGrade) =>
        eGrade == imperishability ? mythology : eGrade + 1;

    public static int MixPrice(KQ_ItemBase vTarget) => AtRateOf(vTarget, GradeOf(vTarget).a_iMixCost);

    public static bool CanAdvance(KQ_ItemBase vItem) =>
        vItem.a_iUpgrade >= BaseMaxLevel && vItem.a_eGrade < imperishability;

    public static int AdvancePrice(KQ_ItemBase vTarget) => AtRateOf(vTarget, GradeOf(vTarget).a_iGradeupCost);

    /// <summary>Computes no stats.</summary>
    public static void Advance(KQ_ItemBase vItem) =>
        (vItem.a_eGrade, vItem.a_iUpgrade, vItem.a_lEXP) = (vItem.a_eGrade + 1, 1, 0);

    public static bool CanTranscend(KQ_ItemBase vItem) =>
        vItem.a_eGrade == imperishability && !Growth.CanGrow(vItem) && vItem.a_iTranscendence < MostTranscendence;

    public static bool CanTranscend(KQ_ItemBase vTarget, KQ_ItemBase vMaterial) =>
        CanTranscend(vTarget)
        && vMaterial.a_eGrade == imperishability
        && vMaterial.a_vItemData?.a_iSetGroup == vTarget.a_vItemData?.a_iSetGroup;

    public static int TranscendPrice(KQ_ItemBase vTarget) => AtRateOf(vTarget, GradeOf(vTarget).a_iTranscendCost);

    public static bool IsSameKind(KQ_ItemBase vOne, KQ_ItemBase vOther) =>
        vOne.a_vItemData != null && vOne.a_vItemData.a_eKind == vOther.a_vItemData?.a_eKind;

    /// <summary>
    /// A transfer never leaves the base with two options of one stat. The row after its last option is the free one.
    /// </summary>
    public static bool CanTakeOption(KQ_ItemBase vBase, int iRow, KQ_StatType eStat) =>
        vBase.a_dicItemOptions.IndexOf(eStat) is var iHeld && (iHeld < 0 || iHeld == iRow);

    /// <summary>The option keeps its row and rating; its value follows the item that takes it.</summary>
    public static void PutOption(KQ_ItemBase vBase, int iRow, KQ_ItemOptionBase vOption)
    {
        var vOwn = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(
            vOption.a_vItemOptionData,
            vBase.a_vItemData,
            vOption.a_fOptionRating
        );
        var eStat = vOption.a_vItemOptionData!.a_eStatType;
        if (iRow < vBase.a_dicItemOptions.Count)
            vBase.a_dicItemOptions.SetAt(iRow, eStat, vOwn);
        else
            vBase.a_dicItemOptions.Add(eStat, vOwn);
    }

    /// <summary>
    /// A copy for previews and comparisons, with options of its own: computing it never disturbs the owned item.
    /// </summary>
    /// <param name="change">Makes it differ, before its stats are computed.</param>
    public static KQ_GearItem Copy(this KQ_ItemBase vItem, Action<KQ_GearItem>? change = null)
    {
        var vCopy = vItem.BareCopy();
        foreach (var (_, vOption) in vItem.a_dicItemOptions)
            PutOption(vCopy, int.MaxValue, vOption);

        change?.Invoke(vCopy);
        vCopy.UpdateSTATs();
        return vCopy;
    }

    /// <summary>Without options and stats: enough to foresee a growth.</summary>
    public static KQ_GearItem BareCopy(this KQ_ItemBase vItem) =>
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
