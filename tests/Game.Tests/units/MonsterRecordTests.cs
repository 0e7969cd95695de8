using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>Tests how the data of a monster is read from the tables of its level.</summary>
public sealed class MonsterRecordTests : IDisposable
{
    // Sets of skills.
    private const int FirstSet = 0;
    private const int SetWithPassiveSkill = 1;

    // Skills of the monster. The first one is followed by another.
    private const int FirstSkill = 10;
    private const int FollowUp = 11;
    private const int UnknownSkill = 12;
    private const int PassiveSkill = 20;

    /// <summary>The row of the skill table that the first skill uses.</summary>
    private const int TypeOfFirstSkill = 1;

    private const int AttackValueOfFirstSkill = 40;
    private const float Cooldown = 3;
    private const float DelayOfFollowUp = 2;

    private readonly TestClient client = new();
    private readonly KQ_UnitDB monster;

    public MonsterRecordTests()
    {
        const int followUpType = 2;
        const int passiveAttack = 3;
        LoadLevel(
            (KQ_ChartType.Unit, ["iID=1 iHP=500"]),
            (
                KQ_ChartType.UnitSkill,
                [
                    $"iID={TypeOfFirstSkill} btType=1 iStatCount=1 btUseStat0=1 iStatValue0={AttackValueOfFirstSkill}",
                    $"iID={followUpType} btType=3",
                    $"iID={passiveAttack} btType=0",
                ]
            ),
            (
                KQ_ChartType.AI,
                [
                    $"iID={FirstSkill} iUnitID=1 iSkill={TypeOfFirstSkill} iNextID={FollowUp} fReuseTime={Cooldown}",
                    $"iID={FollowUp} iUnitID=1 iSkill={followUpType} fReuseTime={Cooldown} fDelay={DelayOfFollowUp}",
                    $"iID={UnknownSkill} iUnitID=1 iSkill=404",
                    $"iID={PassiveSkill} iUnitID=1 iSetID={SetWithPassiveSkill} iSkill={passiveAttack}",
                    $"iID=30 iUnitID=2 iSkill={TypeOfFirstSkill}",
                ]
            )
        );
        monster = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(
            KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, 1)
        )!;
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_stats_of_a_monster_come_from_its_table_row()
    {
        const int ice = (int)KQ_ElementType.Ice;
        var monster = CreateMonster($"iHP=500 iRecoverHP=7 btElementType={ice} iElementAP=300 btCanAttack=1");

        Assert.Equal(500, monster.GetSTAT(KQ_StatType.HP));
        Assert.Equal(7, monster.GetSTAT(KQ_StatType.Recover));
        Assert.Equal(300, monster.GetElementAP(KQ_ElementType.Ice));
        Assert.Equal(0, monster.GetElementAP(KQ_ElementType.Fire));
        Assert.True(monster.CanAttack());
    }

    [Fact]
    public void What_the_table_row_of_a_monster_leaves_out_is_zero_or_false()
    {
        var monster = CreateMonster("iHP=500");

        Assert.Equal(0, monster.GetSTAT(KQ_StatType.AP));
        Assert.False(monster.CanPushed());
    }

    /// <summary>Heroes have at least 1 of each stat. Monsters get the same for stats that their table lacks.</summary>
    [Fact]
    public void Stats_without_a_column_in_the_table_of_monsters_are_1()
    {
        var monster = CreateMonster("iHP=500");

        Assert.Equal(1, monster.GetSTAT(KQ_StatType.ExtraHP));
        Assert.Equal(1, monster.GetSTAT(KQ_StatType.ElementAP));
    }

    /// <summary>A skill can have a follow-up, which the monster never uses alone.</summary>
    [Fact]
    public void A_monster_can_start_a_skill_but_not_its_follow_up()
    {
        monster.ResetSKILLs(FirstSet);

        var skillToStart = Assert.Single(monster.GetActiveSKILLs()!)!;

        Assert.Equal(FirstSkill, skillToStart.a_iID);
        Assert.Equal(TypeOfFirstSkill, skillToStart.GetSKILLID());
    }

    [Fact]
    public void A_skill_and_its_follow_up_refer_to_each_other()
    {
        monster.ResetSKILLs(FirstSet);
        var firstSkill = monster.FindSKILL(FirstSkill)!;
        var followUp = monster.FindSKILL(FollowUp)!;

        Assert.Same(followUp, firstSkill.GetNextSKILL());
        Assert.Equal(FirstSkill, followUp.GetHostSkillID());
    }

    /// <summary>A skill and its follow-up are one attack, so the table has the value only for the first one.</summary>
    [Fact]
    public void A_follow_up_skill_has_the_attack_value_of_the_first_skill()
    {
        monster.ResetSKILLs(FirstSet);

        Assert.Equal(AttackValueOfFirstSkill, monster.FindSKILL(FollowUp)!.GetSTAT(KQ_StatType.AP));
    }

    /// <summary>A follow-up only comes after the first skill, so the cooldown of the first one is enough.</summary>
    [Fact]
    public void A_follow_up_skill_has_no_cooldown()
    {
        monster.ResetSKILLs(FirstSet);

        Assert.Equal(Cooldown, monster.FindSKILL(FirstSkill)!.GetReuseTime(vUnit: null));
        Assert.Equal(0, monster.FindSKILL(FollowUp)!.GetReuseTime(vUnit: null));
    }

    /// <summary>The delay is the time for which the monster waits after a skill.</summary>
    [Fact]
    public void A_follow_up_skill_has_its_own_delay()
    {
        monster.ResetSKILLs(FirstSet);

        Assert.Equal(DelayOfFollowUp, monster.FindSKILL(FollowUp)!.GetDelay());
    }

    /// <summary>The skills of a monster are divided into sets. It uses one set at a time.</summary>
    [Fact]
    public void Another_set_replaces_all_skills_of_a_monster()
    {
        monster.ResetSKILLs(FirstSet);
        Assert.Equal(FirstSet, monster.a_iAI);
        Assert.NotNull(monster.FindSKILL(FirstSkill));
        Assert.NotNull(monster.FindSKILL(FollowUp));

        monster.ResetSKILLs(SetWithPassiveSkill);
        Assert.Equal(SetWithPassiveSkill, monster.a_iAI);
        Assert.Null(monster.FindSKILL(FirstSkill));
        Assert.Null(monster.FindSKILL(FollowUp));
        Assert.NotNull(monster.FindSKILL(PassiveSkill));
    }

    [Fact]
    public void A_monster_keeps_its_skills_if_the_table_has_none_for_another_set()
    {
        const int setWithoutSkills = 7;
        monster.ResetSKILLs(FirstSet);

        monster.ResetSKILLs(setWithoutSkills);

        Assert.Equal(FirstSet, monster.a_iAI);
        Assert.NotNull(monster.FindSKILL(FirstSkill));
    }

    /// <summary>Monsters start active skills. Passive skills work all the time.</summary>
    [Fact]
    public void A_monster_with_only_a_passive_skill_has_nothing_to_start()
    {
        monster.ResetSKILLs(SetWithPassiveSkill);

        Assert.Null(monster.GetActiveSKILLs());
    }

    private static KQ_UnitDB CreateMonster(string tableRow) =>
        KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(CreateRow<KQ_UnitData>(tableRow))!;
}
