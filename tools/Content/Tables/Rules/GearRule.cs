using Orvane.Game;

namespace Orvane.Content;

internal sealed class GearRule : TableRule
{
    private const int StartSetCount = 3;

    public static IEnumerable<int> AllParts => Enumerable.Range(0, (int)KQ_EquipPart.count);

    public static IEnumerable<KQ_ClassType> Classes => [KQ_ClassType.burster, KQ_ClassType.saber, KQ_ClassType.blade];

    /// <summary>Returns the bit that stands for a hero class in columns such as iClass.</summary>
    public static int BitOf(KQ_ClassType type) => 1 << (type - KQ_ClassType.burster);

    public static int PartOf(TableRow item) => item.Int("btEquipPartID", (int)KQ_EquipPart.none);

    protected override void Check()
    {
        var gear = Tables[KQ_ChartType.Item]
            .Where(item => item.Int("btType", (int)KQ_ItemType.none) == (int)KQ_ItemType.gear)
            .ToList();
        gear.ForEach(CheckItem);
        foreach (var type in Classes)
        {
            var gearOfClass = gear.FindAll(item => (item.Int("iClass") & BitOf(type)) != 0);
            bool hasAllParts = !AllParts.Except(gearOfClass.Select(PartOf)).Any();
            Require(hasAllParts, KQ_ChartType.Item, $"The {type} has no gear for one of the ten parts");
            foreach (var classRow in Tables[KQ_ChartType.Class].Where(row => row.Id == (int)type))
                CheckStartSets(classRow, gearOfClass);
        }
    }

    private void CheckItem(TableRow item)
    {
        int part = PartOf(item);
        Require(
            part < (int)KQ_EquipPart.count && item.Int("btKind", -1) == part,
            item,
            "Gear needs a btEquipPartID, and the same part as btKind"
        );
        Require(
            item.Int("btElementType", (int)KQ_ElementType.None) < (int)KQ_ElementType.Count,
            item,
            "Gear needs an element"
        );

        // Jewellery is not visible on the hero, so it needs no mesh.
        bool isVisiblePart = part < (int)KQ_MeshPart.count;
        bool hasMesh = item.Int("btMeshPartID", -1) == part && item["strMeshPack"] != null;
        if (isVisiblePart)
            Require(hasMesh, item, "Visible gear needs its part also as btMeshPartID, and a mesh pack");

        int statCount = item.FilledColumns("btUseStat")
            .Select(column => (KQ_StatType)(item.Int(column) - 1))
            .Where(KQ_FormulaDB.IsStat)
            .Distinct()
            .Count();
        Require(statCount == 3, item, "Gear needs three different used stats");
    }

    private void CheckStartSets(TableRow classRow, List<TableRow> gearOfClass)
    {
        for (int i = 0; i < StartSetCount; i++)
        {
            string column = $"iGroup{i}";
            var parts = new List<int>();
            foreach (var entry in Tables[KQ_ChartType.ItemExt])
            {
                if (entry.Int("iGroupID") != classRow.Int(column))
                    continue;
                var item = gearOfClass.Find(item => item.Id == entry.Int("iItemID"));
                parts.Add(item == null ? -1 : PartOf(item));
            }

            Require(
                parts.SequenceEqual(AllParts),
                classRow,
                $"{column} must name a group of ten items of this class in part order"
            );
        }
    }
}
