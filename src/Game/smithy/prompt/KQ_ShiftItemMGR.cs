namespace Orvane.Game;

/// <summary>
/// Finds new items that are better than the equipped ones, and offers them to the player after a stage or a reward. It
/// keeps the best one for each part of the gear.
/// </summary>
public class KQ_ShiftItemMGR : KQ_SimpleMGR
{
    private const int HighestOptionRating = 3;

    // The items to offer, by KQ_EquipPart.
    private readonly KQ_GearItem?[] m_vShiftItemCache = new KQ_GearItem?[(int)KQ_EquipPart.count];

    public static KQ_ShiftItemMGR a_inst => KQ_SingletonOBJ<KQ_ShiftItemMGR>.a_inst;

    /// <summary>The open popup, or null.</summary>
    public KQ_ShiftItemCtrl? a_vCtrl { get; set; }

    /// <summary>
    /// Copies of the items that the player has equipped in the popup. The other players in the town do not see them
    /// yet.
    /// </summary>
    public List<KQ_GearItem> a_vChangeDATA { get; } = [];

    /// <summary>The items to offer, by <see cref="KQ_EquipPart"/>.</summary>
    public IReadOnlyList<KQ_GearItem?> Candidates => m_vShiftItemCache;

    /// <summary>
    /// Offers the new items that are better than the equipped ones. If there are none, the callback runs at once.
    /// </summary>
    /// <param name="vFinish">Runs when the player has answered all offers. Does not run without a hero.</param>
    public void DoOpenShiftCtrl(Callback? vFinish = null)
    {
        var vScreen = CurrentScreen;
        vScreen?.CloseUI(a_vCtrl.OrNull()?.Owner);
        a_vCtrl = null;
        if (Account.GetCharacterDB() is not { } vHero)
            return;

        RemoveOutdatedItems(vHero);
        if (Array.TrueForAll(m_vShiftItemCache, vItem => vItem == null))
        {
            ExecDelegate(vFinish);
            return;
        }

        a_vCtrl = vScreen?.AddPopup<KQ_ShiftItemCtrl>(KQ_Constant.m_strShiftItem);
        a_vCtrl.OrNull()?.a_vShiftCache = m_vShiftItemCache;
        a_vCtrl.OrNull()?.ResetShiftCtrl(KQ_EquipPart.weapon, vFinish);
    }

    /// <summary>
    /// Removes items that the hero no longer has, or that are no longer better. The player may have sold or equipped
    /// them, or improved the equipped item.
    /// </summary>
    private void RemoveOutdatedItems(KQ_CharacterDB vHero)
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            if (m_vShiftItemCache[(int)ePart] is not { } vItem)
                continue;

            var isStillBetter = vHero.a_vITEMs.Contains(vItem) && Inspection(vItem, ePart);
            if (!isStillBetter)
                m_vShiftItemCache[(int)ePart] = null;
        }
    }

    /// <summary>Forgets the items to offer.</summary>
    public void ClearCache() => Array.Clear(m_vShiftItemCache);

    /// <summary>
    /// Called when the hero has got an item. Offers it later if it is better than the equipped one, and the best of the
    /// new ones for its part.
    /// </summary>
    public void AddShiftITEM(KQ_GearItem? vITEM)
    {
        var ePart = vITEM?.a_vItemData?.a_eEquipPartID ?? KQ_EquipPart.none;
        if (vITEM == null || ePart >= KQ_EquipPart.count || !Inspection(vITEM, ePart))
            return;

        var vBest = m_vShiftItemCache[(int)ePart];
        if (vBest == null || Inspection(vBest, vITEM))
            m_vShiftItemCache[(int)ePart] = vITEM;
    }

    /// <summary>Returns true if the item is better than what the selected hero has equipped on the part.</summary>
    public bool Inspection(KQ_GearItem vGear, KQ_EquipPart ePart)
    {
        if (Account.GetCharacterDB() is not { } vHero)
            return false;

        var vEquipped = vHero.GetGearItem(ePart);
        return vEquipped == null || Inspection(vEquipped, vGear);
    }

    /// <summary>Returns true if the second item is better than the first one.</summary>
    public bool Inspection(KQ_GearItem vItem1, KQ_GearItem vItem2) => CompareITEM(vItem1, vItem2) < 0;

    /// <summary>
    /// Compares the main stats of two items. If these are equal, the item with more options of the highest rating is
    /// better, then the one with more options of the next rating, and so on. Negative if the second item is better.
    /// </summary>
    public int CompareITEM(KQ_GearItem vItem1, KQ_GearItem vItem2)
    {
        var iOrder = vItem1.a_iPureMainSTAT.CompareTo(vItem2.a_iPureMainSTAT);
        for (var iRating = HighestOptionRating; iOrder == 0 && iRating >= 0; iRating--)
            iOrder = CountOptions(vItem1, iRating).CompareTo(CountOptions(vItem2, iRating));

        return iOrder;
    }

    /// <summary>Returns the number of options with a rating.</summary>
    private static int CountOptions(KQ_GearItem vItem, int iRating) =>
        vItem.a_dicItemOptions.Values.Count(vOption =>
            KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating) == iRating
        );
}
