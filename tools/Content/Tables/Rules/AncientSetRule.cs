using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks the sets of ancient equipment. They must be sorted by class and element, because the game finds a set by its
/// position in the table.
/// </summary>
internal sealed class AncientSetRule : TableRule
{
    private const int ElementCount = (int)KQ_ElementType.Count;

    protected override void Check()
    {
        // Each set has two variants of its items: 0 for attack and 1 for defence.
        var bookItems = Tables[KQ_ChartType.Item].Where(item => item.Int("btBook") != 0);
        var itemsBySet = bookItems.ToLookup(item => (SetId: item.Int("iSetGroup"), Variant: item.Int("btSetID")));
        for (var category = KQ_InfluenceType.Andarasa; category < KQ_InfluenceType.Count; category++)
        {
            var sets = Tables[KQ_ChartType.ItemGroup]
                .Where(group => group.Int("btCategoryID") == (int)category)
                .ToList();
            Require(
                sets.Count == GearRule.Classes.Count() * ElementCount,
                KQ_ChartType.ItemGroup,
                $"{category} needs five sets for each class"
            );
            foreach (var (index, set) in sets.Index())
            {
                // The first class has one set for each element, then the second class, and so on.
                var (classIndex, element) = Math.DivRem(index, ElementCount);
                int classBit = 1 << classIndex;
                Require(
                    set.Int("iClass") == classBit && set.Int("iElement") == element,
                    set,
                    "The sets of a category must be in the order of class, then element"
                );
                CheckItems(set, itemsBySet[(set.Id, 0)], variant: 0);
                CheckItems(set, itemsBySet[(set.Id, 1)], variant: 1);
                CheckSkill(set);
            }
        }
    }

    private void CheckItems(TableRow set, IEnumerable<TableRow> items, int variant)
    {
        Require(
            items.Select(GearRule.PartOf).SequenceEqual(GearRule.AllParts),
            set,
            $"Variant {variant} needs ten book items in part order"
        );
        foreach (var item in items)
        {
            bool hasSameClass = (item.Int("iClass") & set.Int("iClass")) != 0;
            bool hasSameElement = item.Int("btElementType") == set.Int("iElement");
            Require(
                hasSameClass && hasSameElement,
                item,
                $"The item must have the class and the element of its set {set.Id}"
            );
        }
    }

    private void CheckSkill(TableRow set)
    {
        int skillId = KQ_AncientForce.GetActiveSkillID(set.Id);
        Require(
            Tables[KQ_ChartType.Ancient_skillgroup].Any(row => row.Id == skillId),
            set,
            $"ancient_skillgroup needs the set's skill {skillId}"
        );
        bool hasMaterials = Tables[KQ_ChartType.Ancient_Skill_Liberate]
            .Any(row => row.Id == set.Id && row.Int("iMaterialCount") == KQ_Constant.m_iAncientMaterialCount);
        Require(hasMaterials, set, "ancient_skill_liberate needs a row of three materials for this set");
    }
}
