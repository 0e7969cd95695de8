using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>Tests how the data of a monster is read from the tables of its level.</summary>
public sealed class MonsterRecordTests : IDisposable
{
    private const int Opener = 10;
    private const int FollowUp = 11;
    private const int UnknownSkill = 12;
    private const int OnlySkillOfOtherSet = 20;

    /// <summary>The row of the skill table that the opener uses.</summary>
    private const int Attack = 1;

    private readonly TestClient client = new();
    private readonly KQ_UnitDB monster;

    public MonsterRecordTests()
    {
        const int followUpOfSkills = 2;
        const int otherAttack = 3;
        LoadLevel(
            (KQ_ChartType.Unit, ["iID=1 iHP=500 iRecoverHP=7 btElementType=1 iElementAP=300 btCanAttack=1"]),
            (
                KQ_ChartType.UnitSkill,
                [
                    $"iID={Attack} btType=1 iStatCount=1 btUseStat0=1 iStatValue0=40",
                    $"iID={followUpOfSkills} btType=3",
                    $"iID={otherAttack} btType=0",
                ]
            ),
            (
                KQ_ChartType.AI,
                [
                    $"iID={Opener} iUnitID=1 iSkill={Attack} iNextID={FollowUp} fReuseTime=3",
                    $"iID={FollowUp} iUnitID=1 iSkill={followUpOfSkills} fReuseTime=3 fDelay=2",
                    $"iID={UnknownSkill} iUnitID=1 iSkill=404",
                    $"iID={OnlySkillOfOtherSet} iUnitID=1 iSetID=1 iSkill={otherAttack}",
                    $"iID=30 iUnitID=2 iSkill={Attack}",
                ]
            )
        );
        monster = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(
            KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, 1)
        )!;
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void Monster_stats_come_from_the_table()
    {
        // The table gives this monster 500 health, a recovery of 7, and an attack value of 300 with ice. The monster
        // can attack, but it cannot be pushed.
        Assert.Equal(500, monster.GetSTAT(KQ_StatType.HP));
        Assert.Equal(7, monster.GetSTAT(KQ_StatType.Recover));

        Assert.Equal(300, monster.GetElementAP(KQ_ElementType.Ice));
        Assert.Equal(0, monster.GetElementAP(KQ_ElementType.Fire));
        Assert.True(monster.CanAttack());
        Assert.False(monster.CanPushed());
    }

    [Fact]
    public void Monster_stats_that_the_table_never_has_are_one()
    {
        // These stats are not read from the table.
        Assert.Equal(1, monster.GetSTAT(KQ_StatType.ExtraHP));
        Assert.Equal(1, monster.GetSTAT(KQ_StatType.ElementAP));

        // The table has a column for the attack value, which is empty here.
        Assert.Equal(0, monster.GetSTAT(KQ_StatType.AP));
    }

    [Fact]
    public void A_follow_up_skill_has_the_stats_and_the_cooldown_of_the_first_skill()
    {
        monster.ResetSKILLs(iSetID: 0);

        // The monster starts only the opener by itself. The table gives it an attack value of 40 and a cooldown of 3
        // seconds.
        var opener = Assert.Single(monster.GetActiveSKILLs()!)!;
        Assert.Equal(Opener, opener.a_iID);
        Assert.Equal(Attack, opener.GetSKILLID());
        Assert.Equal(3, opener.GetReuseTime(vUnit: null));

        // The follow-up skill has the attack value of the opener. Only its delay of 2 seconds is its own.
        var followUp = monster.FindSKILL(FollowUp)!;
        Assert.Same(followUp, opener.GetNextSKILL());
        Assert.Equal(Opener, followUp.GetHostSkillID());
        Assert.Equal(40, followUp.GetSTAT(KQ_StatType.AP));
        Assert.Equal(2, followUp.GetDelay());

        // It has no cooldown of its own, because that of the first skill is enough.
        Assert.Equal(0, followUp.GetReuseTime(vUnit: null));
    }

    [Fact]
    public void A_monster_has_only_the_skills_of_its_current_set()
    {
        const int firstSet = 0;
        const int otherSet = 1;
        const int setWithoutRows = 7;
        monster.ResetSKILLs(firstSet);
        Assert.Equal(firstSet, monster.a_iAI);

        // The table has no skills for this set, so the monster keeps its old one.
        monster.ResetSKILLs(setWithoutRows);
        Assert.Equal(firstSet, monster.a_iAI);
        Assert.NotNull(monster.FindSKILL(Opener));

        // This set has a single skill, which replaces those of the first set.
        monster.ResetSKILLs(otherSet);
        Assert.Equal(otherSet, monster.a_iAI);
        Assert.Null(monster.FindSKILL(Opener));
        Assert.Null(monster.FindSKILL(FollowUp));
        Assert.NotNull(monster.FindSKILL(OnlySkillOfOtherSet));

        // The only skill of this set is passive.
        Assert.Null(monster.GetActiveSKILLs());
    }
}
