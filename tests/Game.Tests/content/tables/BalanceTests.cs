using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Simulates the campaign's fights with the game's own tables, to find values that are far too high or too low.
/// </summary>
public sealed class BalanceTests : IDisposable
{
    private readonly TestClient client = new();

    public BalanceTests() => TestTables.Load();

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void Every_campaign_stage_is_a_fair_fight_for_heroes_who_cleared_the_previous_ones(KQ_ClassType heroClass)
    {
        KQ_Util.RandomSeed(1);
        var hero = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(KQ_ClassData.GetClassData(heroClass))!;
        TestTables.Charts.EquipStartPartsItem(hero);
        TestTables.Charts.AddAllSkill(hero);
        int played = 0;
        for (
            var stage = hero.GetStageDB(KQ_Constant.m_iIntroStageID)!.a_vStageData;
            stage != null;
            stage = stage.a_vNext, played++
        )
        {
            // Later chapters need gear that the smith has improved, and only the campaign scenario can visit the smith.
            if (stage.a_iChapter > 3)
            {
                hero.AddCharEXP(stage.a_lEXPinfo);
                continue;
            }

            // The hero has the best gear that the previous stage is likely to drop, without improvements.
            var grade = (KQ_ItemGradeType)Math.Max(0, (stage.a_vPrev?.a_iDropGradeMAX ?? 0) - (played < 12 ? 1 : 0));
            for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
            {
                var gear = hero.GetGearItem(part)!;
                gear.a_eGrade = grade > gear.a_eGrade ? grade : gear.a_eGrade;
                gear.UpdateSTATs();
            }

            hero.UpdateSTATs();
            Assert.InRange(hero.a_iLevel, played, played + 4);
            TestTables.LoadLevel(stage.a_strChartPath!);
            var spawns = KQ_GameMGR.a_inst.GetRows<KQ_SpawnData>(KQ_ChartType.Spawn);
            Assert.All(spawns.Where(spawn => spawn.a_eRelationType == KQ_RelationType.enemy), spawn =>
                Fight(hero, spawn, stage.a_iID)
            );
            hero.AddCharEXP(stage.a_lEXPinfo);
        }

        Assert.Equal(288, played);
        Assert.InRange(hero.a_iLevel, 94, 100);
    }

    [Fact]
    public void Rewards_shown_for_boss_stages_do_not_depend_on_killing_summoned_helpers()
    {
        int[] called = [4, 5];
        var stages = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage.a_eType == KQ_StageType.mission && stage.a_iChapter > 1 && stage.a_iMission % 4 == 0)
            .ToList();
        Assert.Equal(69, stages.Count);
        foreach (var stage in stages)
        {
            TestTables.LoadLevel(stage.a_strChartPath!);
            var felled = KQ_GameMGR
                .a_inst.GetRows<KQ_SpawnData>(KQ_ChartType.Spawn)
                .Where(spawn => !called.Contains(spawn.a_iGroupID))
                .Select(spawn => KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, spawn.a_iUnitID)!)
                .ToList();
            Assert.Equal(
                (stage.a_lGoldinfo, stage.a_lEXPinfo),
                (
                    2 * (stage.a_lGold + felled.Sum(unit => unit.a_lDropGold)),
                    2 * (stage.a_lEXP + felled.Sum(unit => unit.a_lDropEXP))
                )
            );
        }
    }

    private static void Fight(KQ_CharacterDB hero, KQ_SpawnData spawn, int stage)
    {
        var monster = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(
            KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, spawn.a_iUnitID)
        )!;
        monster.ResetSKILLs(0);
        var skill = monster.GetActiveSKILLs()![0]!;
        float rate = skill.a_vSkillBaseData!.a_vBlendRates![0];

        double hitsToWin = monster.GetSTAT(HP) / (double)(hero.GetSTAT(AP) - monster.GetSTAT(DP));
        double shareLostAHit =
            rate * (monster.GetSTAT(AP) + skill.GetSTAT(AP) - hero.GetSTAT(DP)) / (double)hero.GetSTAT(HP);
        var (least, most) = spawn.a_eSquad == KQ_Squad.Boss ? (20, 180) : (1, 30);
        Assert.True(
            hitsToWin >= least && hitsToWin <= most && shareLostAHit is > 0 and < 0.08,
            $"{monster.a_strNameKey} of stage {stage} takes {hitsToWin:0.0} hits and deals {shareLostAHit:P1}"
        );
    }
}
