using Orvane.Game;

namespace Orvane.Content;

internal sealed class SkillRule : TableRule
{
    private const int FirstAttackAnimation = 200;

    protected override void Check()
    {
        var heroSkills = Tables[KQ_ChartType.CharSkill];
        foreach (var skill in heroSkills)
        {
            Require(
                skill.Number("fOverForceFinalRate") > 0,
                skill,
                "fOverForceFinalRate multiplies the damage: write 1 for a skill without charge"
            );
        }

        foreach (var skill in heroSkills.Concat(Tables[KQ_ChartType.UnitSkill]))
            CheckDamage(skill);
        foreach (var levels in Tables[KQ_ChartType.CharSkillLevel].GroupBy(row => row.Int("iSkillID")))
        {
            var numbers = levels.Select(row => row.Int("iLevel")).Order();
            Require(
                numbers.SequenceEqual(Enumerable.Range(1, levels.Count())),
                levels.First(),
                $"The levels of skill {levels.Key} must count up from 1 without a gap"
            );
        }

        foreach (var heroClass in Tables[KQ_ChartType.Class])
            CheckGroups(heroClass, heroSkills);
    }

    private void CheckDamage(TableRow skill)
    {
        bool isAttack = skill.Int("iAnimID") >= FirstAttackAnimation;
        if (isAttack)
            Require(skill.Int("iBlendCount") > 0, skill, "Without an iBlendCount, an attack does no damage");

        var stats = skill.Ints("btUseStat", "iStatCount");
        bool hasGap = stats.SkipWhile(stat => stat != 0).Any(stat => stat != 0);
        Require(!hasGap, skill, "After an empty btUseStat the stats pair with the wrong rates");
    }

    private void CheckGroups(TableRow heroClass, IReadOnlyList<TableRow> heroSkills)
    {
        var existingGroups = heroSkills
            .Where(skill => skill.HasBit("iClass", heroClass.Id - 1))
            .Select(skill => (KQ_SkillGroup)skill.Int("btGroupType", (int)KQ_SkillGroup.None));
        var missingGroups = Enum.GetValues<KQ_SkillGroup>().Where(IsNeeded).Except(existingGroups).ToList();
        Require(
            missingGroups.Count == 0,
            KQ_ChartType.CharSkill,
            $"Class {heroClass.Id} has no skill of {string.Join(", ", missingGroups)}"
        );
    }

    private static bool IsNeeded(KQ_SkillGroup group) =>
        group
            is <= KQ_SkillGroup.Linked_Stun
                or (>= KQ_SkillGroup.Passive_Attack and <= KQ_SkillGroup.Passive_Assistant);
}
