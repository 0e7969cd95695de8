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

    // Serial numbers of all better items that the heroes have found, and that the player has neither equipped nor
    // declined. They are saved on this computer, because the items to offer are forgotten when another stage begins,
    // the player selects another hero, or the game closes.
    private readonly HashSet<long> m_lFound = [];

    // True until the serial numbers are saved.
    private bool m_bFoundChanged;
    private Action? m_onFound;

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

    /// <summary>The saved serial numbers, separated by spaces.</summary>
    public string FoundSerials
    {
        get => string.Join(' ', m_lFound);
        set
        {
            m_lFound.Clear();
            foreach (var strSerial in value.Split(' '))
            {
                if (long.TryParse(strSerial, out var lSerial))
                    m_lFound.Add(lSerial);
            }
        }
    }

    /// <summary>Offers the items. If there are none, the callback runs at once.</summary>
    /// <param name="vFinish">Runs when the player has answered all offers.</param>
    public void DoOpenShiftCtrl(Callback? vFinish)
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

    /// <summary>
    /// Offers all better items again that the hero has found, and that the player has neither equipped nor declined.
    /// </summary>
    public void OfferFoundItemsAgain()
    {
        if (m_lFound.Count == 0 || Account.GetCharacterDB() is not { } vHero)
            return;

        // Forget items that no hero has any more.
        var vOwnedItems = Account.Heroes.SelectMany(vOwner => vOwner.a_vITEMs);
        m_lFound.IntersectWith(vOwnedItems.Select(vItem => vItem.a_lGUID));

        var vFoundItems = vHero.a_vITEMs.OfType<KQ_GearItem>().Where(vItem => m_lFound.Contains(vItem.a_lGUID));
        foreach (var vItem in vFoundItems)
            AddShiftITEM(vItem);
    }

    /// <summary>
    /// Called when the player has equipped or declined an item. Items for the same part that are not better are not
    /// offered any more.
    /// </summary>
    public void ForgetWorseItems(KQ_GearItem vItem)
    {
        var ePart = vItem.a_vItemData!.a_eEquipPartID;
        m_vShiftItemCache[(int)ePart] = null;
        m_lFound.RemoveWhere(IsUseless);
        SaveFoundSoon();

        bool IsUseless(long lSerial)
        {
            if (Account.GetItem(lSerial) is not KQ_GearItem vFound)
                return false;

            return vFound.a_vItemData?.a_eEquipPartID == ePart && !Inspection(vItem, vFound);
        }
    }

    /// <summary>Forgets the items to offer, until <see cref="OfferFoundItemsAgain"/>.</summary>
    public void ClearCache() => Array.Clear(m_vShiftItemCache);

    /// <summary>
    /// Called when the hero has got an item. Remembers it if it is better than the equipped one, and offers it if it is
    /// the best for its part.
    /// </summary>
    public void AddShiftITEM(KQ_GearItem? vITEM)
    {
        var ePart = vITEM?.a_vItemData?.a_eEquipPartID ?? KQ_EquipPart.none;
        if (vITEM == null || ePart >= KQ_EquipPart.count || !Inspection(vITEM, ePart))
            return;

        var vBest = m_vShiftItemCache[(int)ePart];
        if (vBest == null || Inspection(vBest, vITEM))
            m_vShiftItemCache[(int)ePart] = vITEM;

        var isNew = m_lFound.Add(vITEM.a_lGUID);
        if (isNew)
            SaveFoundSoon();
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

    /// <summary>Saves the serial numbers at the end of the frame, so that many items are saved at once.</summary>
    private void SaveFoundSoon()
    {
        m_bFoundChanged = true;
        m_onFound ??= SaveFound;
        AtEndOfFrame(m_onFound);
    }

    private void SaveFound()
    {
        if (m_bFoundChanged)
            KQ_ResMGR.a_inst.SaveFoundGear();
        m_bFoundChanged = false;
    }

    /// <summary>Returns the number of options with a rating.</summary>
    private static int CountOptions(KQ_GearItem vItem, int iRating) =>
        vItem.a_dicItemOptions.Values.Count(vOption =>
            KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating) == iRating
        );
}
