namespace Orvane.Game;

// The popup that equips the hero with ten items at once.
public partial class KQ_InventoryUI
{
    /// <summary>
    /// The popup's buttons: [0] hero's ancient set, [1] most complete set, [2] best items, [3] most common element. A
    /// button is disabled if the hero owns nothing that fits.
    /// </summary>
    public Button[] m_vAutoEquipButtons = [];

    private AutoEquip AutoEquipChoices => new(a_vCharacterDB);

    public void OnButtonOpenAutoEquipPopup()
    {
        GetInventoryObject(KQ_InventoryObjectType.popup_auto_equip)?.SetActive(true);
        foreach (var (i, vButton) in m_vAutoEquipButtons.Index())
        {
            vButton.Usable = AutoEquipChoices.Choose(i + 1) != null;
            vButton.Owner.Get<Widget>()!.Alpha = vButton.Usable ? 1 : 0.45f;
        }
    }

    public void OnButtonAutoEquip(KQ_IndexCtrl? vIndex)
    {
        string? strSerials = AutoEquipChoices.Choose(vIndex.OrNull()?.a_iIndex ?? 0);
        Start(Account.DoAPI_ITEM_EQUIP_AUTO(strSerials));
        OnCloseAutoEquipPopup();
    }

    public void OnCloseAutoEquipPopup() =>
        GetInventoryObject(KQ_InventoryObjectType.popup_auto_equip)?.SetActive(false);
}

/// <summary>
/// Picks ten items for a hero, one of each kind. They come from all items that the hero owns and that their class can
/// equip.
/// </summary>
public sealed class AutoEquip(KQ_CharacterDB? vDB)
{
    private readonly List<KQ_ItemBase> m_vCandidates = FindCandidates(vDB);

    private static IEnumerable<KQ_ItemKind> AllKinds =>
        Enumerable.Range(0, (int)KQ_ItemKind.count).Select(iKind => (KQ_ItemKind)iKind);

    /// <summary>Returns the items that a button of the popup picks.</summary>
    /// <param name="iButton">1 ancient set, 2 most complete set, 3 best items, 4 most common element.</param>
    /// <returns>
    /// Ten serial numbers, separated by commas. Null if the hero has no ancient set, or owns no item with a set or
    /// element.
    /// </returns>
    public string? Choose(int iButton) =>
        iButton switch
        {
            1 => AutoEquipAncient(),
            2 => AutoEquipGroup(),
            3 => AutoEquipBetter(),
            4 => AutoEquipChemi(),
            _ => null,
        };

    /// <summary>Prefers items of the ancient set that the hero has chosen as their ancient force.</summary>
    public string? AutoEquipAncient()
    {
        if (vDB?.a_vAncientForce is not { } vAncientForce)
            return null;

        return GetAutoEquipItemIDs(vItem => GetSetOf(vItem) != vAncientForce.a_iSetGroupID);
    }

    /// <summary>Prefers items of the set of which the hero owns most parts.</summary>
    public string? AutoEquipGroup()
    {
        int iSet = GetManySetGroupID();
        return iSet == 0 ? null : GetAutoEquipItemIDs(vItem => GetSetOf(vItem) != iSet);
    }

    /// <summary>Picks the best item of each kind.</summary>
    public string AutoEquipBetter() => GetAutoEquipItemIDs(null);

    /// <summary>
    /// Prefers items of the element that the hero owns for most parts, because equal elements add chemistry.
    /// </summary>
    public string? AutoEquipChemi()
    {
        var eElement = GetChemiElementType();
        if (eElement == KQ_ElementType.None)
            return null;

        return GetAutoEquipItemIDs(vItem => vItem.GetElementType(bCostumeApplied: false) != eElement);
    }

    /// <summary>
    /// Returns the serial numbers of the best item of each kind, separated by commas. 0 means that the hero owns no
    /// item of the kind.
    /// </summary>
    /// <param name="isSkipped">
    /// Items to use only if there is no other item of their kind. Null if all items are equally welcome.
    /// </param>
    public string GetAutoEquipItemIDs(Predicate<KQ_ItemBase>? isSkipped)
    {
        var vSerials = new List<long>();
        foreach (var eKind in AllKinds)
        {
            var vBestItem = GetBestItem(eKind, isSkipped) ?? GetBestItem(eKind, isSkipped: null);
            vSerials.Add(vBestItem?.a_lGUID ?? 0);
        }
        return string.Join(',', vSerials);
    }

    /// <summary>Returns the best item of a kind, or null if all items of the kind are skipped.</summary>
    public KQ_ItemBase? GetBestItem(KQ_ItemKind eKind, Predicate<KQ_ItemBase>? isSkipped)
    {
        KQ_ItemBase? vBest = null;
        foreach (var vItem in m_vCandidates)
        {
            if (vItem.a_vItemData!.a_eKind != eKind || isSkipped?.Invoke(vItem) == true)
                continue;

            if (vBest == null || vItem.CompareTo(vBest) > 0)
                vBest = vItem;
        }
        return vBest;
    }

    /// <summary>
    /// Returns the set of which the hero owns most kinds of items, or 0 if they own no item of a set.
    /// </summary>
    public int GetManySetGroupID() => FindMostCommonValue(GetSetOf, iNoValue: 0);

    /// <summary>Returns the element of which the hero owns most kinds of items, or None.</summary>
    public KQ_ElementType GetChemiElementType() =>
        (KQ_ElementType)FindMostCommonValue(
            vItem => (int)vItem.GetElementType(bCostumeApplied: false),
            (int)KQ_ElementType.None
        );

    private static List<KQ_ItemBase> FindCandidates(KQ_CharacterDB? vHero) =>
        vHero?.a_vITEMs.FindAll(vItem =>
            vItem.a_vItemData != null && vHero.CheckClassCode(vItem.a_vItemData.a_iClassCode)
        )
        ?? [];

    private static int GetSetOf(KQ_ItemBase vItem) => vItem.a_vItemData!.a_iSetGroup;

    /// <summary>
    /// Returns the set or element that the hero owns for most kinds of items. Between equal ones, the better items
    /// decide.
    /// </summary>
    /// <param name="onGetValue">Returns the set or element of an item.</param>
    /// <param name="iNoValue">The value of items without a set or element. They are ignored.</param>
    private int FindMostCommonValue(Func<KQ_ItemBase, int> onGetValue, int iNoValue)
    {
        // The order of the values decides between those that are equal in everything.
        var vValues = m_vCandidates
            .GroupBy(vItem => vItem.a_vItemData!.a_eKind)
            .SelectMany(vItemsOfKind => vItemsOfKind.Select(onGetValue))
            .Where(iValue => iValue != iNoValue)
            .Distinct();
        return vValues.OrderByDescending(iValue => RateValue(onGetValue, iValue)).FirstOrDefault(iNoValue);
    }

    /// <summary>Rates a set or element by its best items: first by their number, then by how good they are.</summary>
    private (int Kinds, int Grades, int Levels, int ReinforceSteps) RateValue(
        Func<KQ_ItemBase, int> onGetValue,
        int iValue
    )
    {
        List<KQ_ItemBase> vBestItems =
        [
            .. AllKinds.Select(eKind => GetBestItem(eKind, vItem => onGetValue(vItem) != iValue)).OfType<KQ_ItemBase>(),
        ];
        return (
            vBestItems.Count,
            vBestItems.Sum(vItem => (int)vItem.a_eGrade),
            vBestItems.Sum(vItem => vItem.a_iUpgrade),
            vBestItems.Sum(vItem => vItem.a_iReinforce)
        );
    }
}
