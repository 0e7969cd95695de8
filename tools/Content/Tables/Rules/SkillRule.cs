using Orvane.Game;

namespace Orvane.Content;

/// <summary>What skills need to deal damage and to be raised, and the skills that every class needs.</summary>
internal sealed class SkillRule : TableRule
{
    protected override void Check()
    {
        var skills = Tables[KQ_ChartType.CharSkill];
        foreach (var skill in skills)
        {
            Require(
                skill.Number("fOverForceFinalRate") > 0,
                skill,
                "fOverForceFinalRate multiplies the damage: write 1 for a skill without charge"
            );
        }

        foreach (var skill in skills.Concat(Tables[KQ_ChartType.UnitSkill]))
        {
            Require(
                skill.Int("iAnimID") < 200 || skill.Int("iBlendCount") > 0,
                skill,
                "An attack without a blend has a damage rate of 0"
            );
            Require(
                !skill.Ints("btUseStat", "iStatCount").SkipWhile(stat => stat != 0).Any(stat => stat != 0),
                skill,
                "After an empty btUseStat the stats pair with the wrong rates"
            );
        }

        foreach (var levels in Tables[KQ_ChartType.CharSkillLevel].GroupBy(row => row.Int("iSkillID")))
        {
            Require(
                levels.Select(row => row.Int("iLevel")).Order().SequenceEqual(Enumerable.Range(1, levels.Count())),
                levels.First(),
                $"The levels of skill {levels.Key} must count up from 1 without a gap"
            );
        }

        foreach (var heroClass in Tables[KQ_ChartType.Class])
        {
            var own = skills.Where(skill => skill.HasBit("iClass", heroClass.Id - 1));
            var held = own.Select(skill => (KQ_SkillGroup)skill.Int("btGroupType", (int)KQ_SkillGroup.None));
            var lacking = Enum.GetValues<KQ_SkillGroup>().Where(IsOfEveryClass).Except(held).ToList();
            Require(
                lacking.Count == 0,
                KQ_ChartType.CharSkill,
                $"Class {heroClass.Id} has no skill of {string.Join(", ", lacking)}"
            );
        }
    }

    private static bool IsOfEveryClass(KQ_SkillGroup group) =>
        group
            is <= KQ_SkillGroup.Linked_Stun
                or (>= KQ_SkillGroup.Passive_Attack and <= KQ_SkillGroup.Passive_Assistant);
}
