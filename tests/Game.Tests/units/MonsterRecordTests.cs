using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class MonsterRecordTests : IDisposable
{
    private readonly TestClient client = new();
    private readonly KQ_UnitDB monster;

    public MonsterRecordTests()
    {
        LoadLevel(
            (KQ_ChartType.Unit, ["iID=1 iHP=500 iRecoverHP=7 btElementType=1 iElementAP=300 btCanAttack=1"]),
            (
                KQ_ChartType.UnitSkill,
                ["iID=1 btType=1 iStatCount=1 btUseStat0=1 iStatValue0=40", "iID=2 btType=3", "iID=3 btType=0"]
            ),
            (
                KQ_ChartType.AI,
                [
                    "iID=10 iUnitID=1 iSkill=1 iNextID=11 fReuseTime=3",
                    "iID=11 iUnitID=1 iSkill=2 fReuseTime=3 fDelay=2",
                    "iID=12 iUnitID=1 iSkill=404",
                    "iID=20 iUnitID=1 iSetID=1 iSkill=3",
                    "iID=30 iUnitID=2 iSkill=1",
                ]
            )
        );
        monster = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(
            KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, 1)
        )!;
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void Monster_stats_come_from_the_row_and_missing_ones_are_one()
    {
        KQ_StatType[] stats =
        [
            KQ_StatType.HP,
            KQ_StatType.Recover,
            KQ_StatType.AP,
            KQ_StatType.ExtraHP,
            KQ_StatType.ElementAP,
        ];

        Assert.Equal([500, 7, 0, 1, 1], stats.Select(monster.GetSTAT));
        Assert.Equal((300, 0), (monster.GetElementAP(KQ_ElementType.Ice), monster.GetElementAP(KQ_ElementType.Fire)));
        Assert.Equal((true, false), (monster.CanAttack(), monster.CanPushed()));
    }

    [Fact]
    public void An_AI_set_defines_the_skills_of_a_monster_and_their_follow_ups()
    {
        monster.ResetSKILLs(0);
        monster.ResetSKILLs(7);

        var opener = Assert.Single(monster.GetActiveSKILLs()!)!;
        var step = monster.FindSKILL(11)!;
        Assert.Equal(10, opener.a_iID);
        Assert.Equal(1, opener.GetSKILLID());
        Assert.Equal(3, opener.GetReuseTime(null));
        Assert.Equal(0, monster.a_iAI);
        Assert.Same(step, opener.GetNextSKILL());
        Assert.Equal(40, step.GetSTAT(KQ_StatType.AP));
        Assert.Equal(10, step.GetHostSkillID());
        Assert.Equal(0, step.GetReuseTime(null));
        Assert.Equal(2, step.GetDelay());

        monster.ResetSKILLs(1);

        Assert.Null(monster.GetActiveSKILLs());
        Assert.Equal([false, false, true], new[] { 10, 11, 20 }.Select(id => monster.FindSKILL(id) != null));
        Assert.Equal(1, monster.a_iAI);
    }
}
