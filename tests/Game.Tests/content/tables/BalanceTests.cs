using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Calculates the fights of the campaign with the game's own tables, to find values that are far too high or too low.
/// </summary>
public sealed class BalanceTests : IDisposable
{
    private const int StageCount = 288;

    // Later chapters need gear that the smith has improved, and only the campaign scenario can visit the smith.
    private const int LastChapterWithoutSmith = 3;

    private readonly TestClient client = new();

    public BalanceTests() => TestTables.Load();

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void Every_campaign_stage_is_a_fair_fight_for_heroes_who_cleared_the_previous_ones(KQ_ClassType heroClass)
    {
        // The hero plays all stages in order, with gear that they have probably found before.
        KQ_Util.RandomSeed(1);
        var hero = CreateHero(heroClass);
        int clearedStages = 0;
        var stage = hero.GetStageDB(KQ_Constant.m_iIntroStageID)!.a_vStageData;
        while (stage != null)
        {
            if (stage.a_iChapter <= LastChapterWithoutSmith)
            {
                ImproveGear(hero, GradeOfDropsBefore(stage, clearedStages));

                // Heroes gain about one level in each stage.
                Assert.InRange(hero.a_iLevel, clearedStages, clearedStages + 4);

                // Each enemy must survive some hits but not too many, and take only a small part of the hero's health.
                Assert.All(EnemiesOf(stage), spawn => CheckFight(hero, spawn, stage.a_iID));
            }

            hero.AddCharEXP(stage.a_lEXPinfo);
            stage = stage.a_vNext;
            clearedStages++;
        }

        // Nothing was left out, and the hero has nearly reached the highest level.
        Assert.Equal(StageCount, clearedStages);
        Assert.InRange(hero.a_iLevel, 94, 100);
    }

    /// <summary>The boss calls the helpers during the fight, and players may leave them alive.</summary>
    [Fact]
    public void The_rewards_that_a_boss_stage_announces_do_not_include_those_of_the_helpers_of_the_boss()
    {
        // In the tables of all these stages, the helpers belong to the same two groups.
        int[] groupsOfHelpers = [4, 5];

        // Every fourth stage of a chapter has a boss. Of the 24 chapters with 12 stages each, the first one is left
        // out.
        var bossStages = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => stage.a_eType == KQ_StageType.mission && stage.a_iChapter > 1 && stage.a_iMission % 4 == 0)
            .ToList();
        Assert.Equal(23 * 3, bossStages.Count);

        foreach (var stage in bossStages)
        {
            TestTables.LoadLevel(stage.a_strChartPath!);
            var monsters = KQ_GameMGR
                .a_inst.GetRows<KQ_SpawnData>(KQ_ChartType.Spawn)
                .Where(spawn => !groupsOfHelpers.Contains(spawn.a_iGroupID))
                .Select(spawn => KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, spawn.a_iUnitID)!)
                .ToList();

            // The best result doubles the rewards.
            Assert.Equal(2 * (stage.a_lGold + monsters.Sum(monster => monster.a_lDropGold)), stage.a_lGoldinfo);
            Assert.Equal(2 * (stage.a_lEXP + monsters.Sum(monster => monster.a_lDropEXP)), stage.a_lEXPinfo);
        }
    }

    private static KQ_CharacterDB CreateHero(KQ_ClassType heroClass)
    {
        var hero = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(KQ_ClassData.GetClassData(heroClass))!;
        TestTables.Charts.EquipStartPartsItem(hero);
        TestTables.Charts.AddAllSkill(hero);
        return hero;
    }

    /// <summary>Returns the best grade that the hero is likely to have found in the previous stage.</summary>
    private static KQ_ItemGradeType GradeOfDropsBefore(KQ_StageData stage, int clearedStages)
    {
        int bestGrade = stage.a_vPrev?.a_iDropGradeMAX ?? 0;

        // Good drops are rare, so heroes don't have them in the first stages.
        bool isBeginner = clearedStages < 12;
        return (KQ_ItemGradeType)Math.Max(0, isBeginner ? bestGrade - 1 : bestGrade);
    }

    /// <summary>Raises all items to this grade, but not their levels.</summary>
    private static void ImproveGear(KQ_CharacterDB hero, KQ_ItemGradeType grade)
    {
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
        {
            var item = hero.GetGearItem(part)!;
            if (item.a_eGrade < grade)
                item.a_eGrade = grade;
            item.UpdateSTATs();
        }

        hero.UpdateSTATs();
    }

    private static IEnumerable<KQ_SpawnData> EnemiesOf(KQ_StageData stage)
    {
        TestTables.LoadLevel(stage.a_strChartPath!);
        return KQ_GameMGR
            .a_inst.GetRows<KQ_SpawnData>(KQ_ChartType.Spawn)
            .Where(spawn => spawn.a_eRelationType == KQ_RelationType.enemy);
    }

    /// <summary>
    /// Checks how many hits the hero needs to defeat the monster, and which part of their health a hit of the monster
    /// takes.
    /// </summary>
    private static void CheckFight(KQ_CharacterDB hero, KQ_SpawnData spawn, int stage)
    {
        var monster = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(
            KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, spawn.a_iUnitID)
        )!;
        monster.ResetSKILLs(0);
        var skill = monster.GetActiveSKILLs()![0]!;

        double damageOfHero = hero.GetSTAT(AP) - monster.GetSTAT(DP);
        double hitsToWin = monster.GetSTAT(HP) / damageOfHero;

        float shareOfDamage = skill.a_vSkillBaseData!.a_vBlendRates![0];
        double damageOfMonster = shareOfDamage * (monster.GetSTAT(AP) + skill.GetSTAT(AP) - hero.GetSTAT(DP));
        double lostHealth = damageOfMonster / hero.GetSTAT(HP);

        bool isBoss = spawn.a_eSquad == KQ_Squad.Boss;
        int fewestHits = isBoss ? 20 : 1;
        int mostHits = isBoss ? 180 : 30;
        Assert.True(
            hitsToWin >= fewestHits && hitsToWin <= mostHits && lostHealth is > 0 and < 0.08,
            $"{monster.a_strNameKey} of stage {stage} takes {hitsToWin:0.0} hits and deals {lostHealth:P1}"
        );
    }
}
