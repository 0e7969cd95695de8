using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// The screens find ancient sets and their parts by position, and a set's skill and materials by its id.
/// </summary>
internal sealed class AncientSetRule : TableRule
{
    private const int Elements = (int)KQ_ElementType.Count;

    protected override void Check()
    {
        var bookItems = Tables[KQ_ChartType.Item]
            .Where(item => item.Int("btBook") != 0)
            .ToLookup(item => (item.Int("iSetGroup"), item.Int("btSetID")));
        for (var category = KQ_InfluenceType.Andarasa; category < KQ_InfluenceType.Count; category++)
        {
            var sets = Tables[KQ_ChartType.ItemGroup]
                .Where(group => group.Int("btCategoryID") == (int)category)
                .ToList();
            Require(
                sets.Count == GearRule.Classes.Count() * Elements,
                KQ_ChartType.ItemGroup,
                $"{category} needs five sets for each class"
            );
            foreach (var (position, set) in sets.Index())
            {
                Require(
                    (set.Int("iClass"), set.Int("iElement")) == (1 << (position / Elements), position % Elements),
                    set,
                    "A category's sets must stand in the order of class, then element"
                );
                CheckParts(set, bookItems[(set.Id, 0)], 0);
                CheckParts(set, bookItems[(set.Id, 1)], 1);
                CheckLiberation(set);
            }
        }
    }

    private void CheckParts(TableRow set, IEnumerable<TableRow> items, int variant)
    {
        Require(
            items.Select(GearRule.PartOf).SequenceEqual(GearRule.AllParts),
            set,
            $"Variant {variant} needs ten book items in part order"
        );
        foreach (var item in items)
        {
            Require(
                (item.Int("iClass") & set.Int("iClass")) != 0 && item.Int("btElementType") == set.Int("iElement"),
                item,
                $"The item must have the class and the element of its set {set.Id}"
            );
        }
    }

    private void CheckLiberation(TableRow set)
    {
        int skillId = KQ_AncientForce.ActiveSkillID(set.Id);
        Require(
            Tables[KQ_ChartType.Ancient_skillgroup].Any(row => row.Id == skillId),
            set,
            $"ancient_skillgroup needs the set's skill {skillId}"
        );
        Require(
            Tables[KQ_ChartType.Ancient_Skill_Liberate]
                .Any(row => row.Id == set.Id && row.Int("iMaterialCount") == KQ_Constant.m_iAncientMaterialCount),
            set,
            "ancient_skill_liberate needs a row of three materials for this set"
        );
    }
}
