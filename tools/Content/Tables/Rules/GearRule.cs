using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Gear must be wearable, visible and able to form chemistry lines, and every class needs all ten parts.
/// </summary>
internal sealed class GearRule : TableRule
{
    public static IEnumerable<int> AllParts => Enumerable.Range(0, (int)KQ_EquipPart.count);

    public static IEnumerable<KQ_ClassType> Classes => [KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade];

    public static int CodeOf(KQ_ClassType type) => 1 << (type - KQ_ClassType.burster);

    public static int PartOf(TableRow item) => item.Int("btEquipPartID", (int)KQ_EquipPart.none);

    protected override void Check()
    {
        var gear = Tables[KQ_ChartType.Item]
            .Where(item => item.Int("btType", (int)KQ_ItemType.none) == (int)KQ_ItemType.gear)
            .ToList();
        foreach (var item in gear)
            CheckItem(item);

        foreach (var type in Classes)
        {
            var wearable = gear.FindAll(item => (item.Int("iClass") & CodeOf(type)) != 0);
            Require(
                !AllParts.Except(wearable.Select(PartOf)).Any(),
                KQ_ChartType.Item,
                $"The {type} has no gear for one of the ten parts"
            );
            foreach (var classRow in Tables[KQ_ChartType.Class].Where(row => row.Id == (int)type))
                CheckStartSets(classRow, wearable);
        }
    }

    private void CheckItem(TableRow item)
    {
        int part = PartOf(item);
        Require(
            part < (int)KQ_EquipPart.count && item.Int("btKind", -1) == part,
            item,
            "Gear needs a part from 0 to 9, and that part as its kind"
        );
        Require(
            item.Int("btElementType", (int)KQ_ElementType.None) < (int)KQ_ElementType.Count,
            item,
            "Gear needs an element from 0 to 4"
        );
        Require(
            part >= (int)KQ_MeshPart.count || (item.Int("btMeshPartID", -1) == part && item["strMeshPack"] != null),
            item,
            "Gear of the parts 0 to 6 needs that mesh part and a mesh pack"
        );

        var stats = item.CellsOf("btUseStat")
            .Select(cell => (KQ_StatType)(item.Int(cell.Key) - 1))
            .Where(KQ_FormulaDB.IsStat);
        Require(stats.Distinct().Count() == 3, item, "Gear needs three different used stats (stat type plus 1)");
    }

    // The start grades go by the position in the set.
    private void CheckStartSets(TableRow classRow, List<TableRow> wearable)
    {
        for (int i = 0; i < 3; i++)
        {
            var parts = Tables[KQ_ChartType.ItemExt]
                .Where(entry => entry.Int("iGroupID") == classRow.Int("iGroup" + i))
                .Select(entry =>
                    wearable.Find(item => item.Id == entry.Int("iItemID")) is { } item ? PartOf(item) : -1
                );
            Require(
                parts.SequenceEqual(AllParts),
                classRow,
                $"iGroup{i} must name a group of ten items of this class in part order"
            );
        }
    }
}
