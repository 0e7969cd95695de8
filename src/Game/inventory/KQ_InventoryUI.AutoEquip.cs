namespace Orvane.Game;

// Dressing all ten slots at once.
public partial class KQ_InventoryUI
{
    /// <summary>
    /// The rows of the popup, in the order of their indexes. One that has nothing to prefer is disabled.
    /// </summary>
    public Button[] m_vAutoEquipButtons = [];

    private AutoEquip Wardrobe => new(a_vCharacterDB);

    public void OnButtonOpenAutoEquipPopup()
    {
        GetInventoryObject(KQ_InventoryObjectType.popup_auto_equip)?.SetActive(true);
        foreach (var (i, vButton) in m_vAutoEquipButtons.Index())
        {
            vButton.Usable = Wardrobe.Choose(i + 1) != null;
            vButton.Owner.Get<Widget>()!.Alpha = vButton.Usable ? 1 : 0.45f;
        }
    }

    public void OnButtonAutoEquip(KQ_IndexCtrl? vIndex)
    {
        Start(Account.DoAPI_ITEM_EQUIP_AUTO(Wardrobe.Choose(vIndex.OrNull()?.a_iIndex ?? 0)));
        OnCloseAutoEquipPopup();
    }

    public void OnCloseAutoEquipPopup() =>
        GetInventoryObject(KQ_InventoryObjectType.popup_auto_equip)?.SetActive(false);
}

/// <summary>Picks an item of each kind from all that a character owns and may wear.</summary>
public sealed class AutoEquip(KQ_CharacterDB? vDB)
{
    private readonly List<KQ_ItemBase> m_vCandidates = vDB?.a_vITEMs.FindAll(vItem =>
        vItem.a_vItemData is { } vRow && vDB!.CheckClassCode(vRow.a_iClassCode)
    )
        ?? [];

    private static IEnumerable<KQ_ItemKind> Kinds =>
        Enumerable.Range(0, (int)KQ_ItemKind.count).Select(iKind => (KQ_ItemKind)iKind);

    /// <summary>Ten serials as the service wants them; none when the button's choice has nothing to prefer.</summary>
    public string? Choose(int iButton) =>
        iButton switch
        {
            1 => AutoEquipAncient(),
            2 => AutoEquipGroup(),
            3 => AutoEquipBetter(),
            4 => AutoEquipChemi(),
            _ => null,
        };

    public string? AutoEquipAncient() =>
        vDB?.a_vAncientForce is { } vForce
            ? GetAutoEquipItemIDs(vItem => GroupOf(vItem) != vForce.a_iSetGroupID)
            : null;

    public string? AutoEquipGroup() =>
        GetManySetGroupID() is not 0 and var iGroup ? GetAutoEquipItemIDs(vItem => GroupOf(vItem) != iGroup) : null;

    public string AutoEquipBetter() => GetAutoEquipItemIDs(null);

    public string? AutoEquipChemi() =>
        GetChemiElementType() is not KQ_ElementType.None and var eElement
            ? GetAutoEquipItemIDs(vItem => vItem.GetElementType(false) != eElement)
            : null;

    /// <summary>A kind of which the test passes over everything gets its best item all the same.</summary>
    public string GetAutoEquipItemIDs(Predicate<KQ_ItemBase>? isSkipped) =>
        string.Join(
            ',',
            Kinds.Select(eKind => (GetBestItem(eKind, isSkipped) ?? GetBestItem(eKind, null))?.a_lGUID ?? 0)
        );

    public KQ_ItemBase? GetBestItem(KQ_ItemKind eKind, Predicate<KQ_ItemBase>? isSkipped) =>
        m_vCandidates
            .Where(vItem => vItem.a_vItemData!.a_eKind == eKind && isSkipped?.Invoke(vItem) != true)
            .Aggregate((KQ_ItemBase?)null, (vBest, vItem) =>
                vBest == null || vBest.CompareTo(vItem) < 0 ? vItem : vBest
            );

    public int GetManySetGroupID() => Widest(GroupOf, 0);

    public KQ_ElementType GetChemiElementType() =>
        (KQ_ElementType)Widest(vItem => (int)vItem.GetElementType(false), (int)KQ_ElementType.None);

    private static int GroupOf(KQ_ItemBase vItem) => vItem.a_vItemData!.a_iSetGroup;

    /// <summary>
    /// The trait found in most kinds; among equals the one with the best items, then the one met first.
    /// </summary>
    private int Widest(Func<KQ_ItemBase, int> onTraitOf, int iNone) =>
        m_vCandidates
            .GroupBy(vItem => vItem.a_vItemData!.a_eKind)
            .SelectMany(vOfKind => vOfKind.Select(onTraitOf))
            .Where(iTrait => iTrait != iNone)
            .Distinct()
            .OrderByDescending(iTrait =>
            {
                var vBest = Kinds
                    .Select(eKind => GetBestItem(eKind, vItem => onTraitOf(vItem) != iTrait))
                    .OfType<KQ_ItemBase>()
                    .ToList();
                return (
                    vBest.Count,
                    vBest.Sum(v => (int)v.a_eGrade),
                    vBest.Sum(v => v.a_iUpgrade),
                    vBest.Sum(v => v.a_iReinforce)
                );
            })
            .FirstOrDefault(iNone);
}
