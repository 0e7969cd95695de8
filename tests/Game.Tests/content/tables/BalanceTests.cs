using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Calculates the fights of the campaign with the game's own tables, to find values that are far too high or too low.
/// </summary>
public sealed class BalanceTests : IDisposable
{
    private const int ChapterCount = 24;
    private const int StagesOfChapter = 12;

    // Later chapters need gear that the smith has improved, and only the campaign scenario can visit the smith.
    private const int LastChapterWithoutSmith = 3;

    private readonly TestClient client = new();

    public BalanceTests() => TestTables.Load();

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void The_enemies_of_the_first_chapters_are_neither_too_weak_nor_too_strong(KQ_ClassType heroClass)
    {
        // Random values must be the same in each run of the test.
        KQ_Util.RandomSeed(1);

        // The hero plays the stages in order, with gear that they have probably found before. In later chapters, the
        // smith would have to improve it.
        var hero = CreateHero(heroClass);
        var stages = CampaignStages().TakeWhile(stage => stage.a_iChapter <= LastChapterWithoutSmith);
        foreach (var (clearedStages, stage) in stages.Index())
        {
            ImproveGear(hero, GradeOfDropsBefore(stage, clearedStages));

            // Each enemy must survive some hits but not too many, and take only a small part of the hero's health.
            Assert.All(EnemiesOf(stage), enemy => CheckFight(hero, enemy, stage.a_iID));

            hero.AddCharEXP(stage.a_lEXPinfo);
        }
    }

    [Theory]
    [InlineData(KQ_ClassType.burster)]
    [InlineData(KQ_ClassType.saber)]
    [InlineData(KQ_ClassType.blade)]
    public void In_the_campaign_heroes_gain_levels_evenly_and_nearly_reach_the_highest_one(KQ_ClassType heroClass)
    {
        const int HighestLevel = 100;
        const int EarlyChapters = 3;
        var hero = CreateHero(heroClass);
        int clearedStages = 0;
        foreach (var stage in CampaignStages())
        {
            // In the early chapters, heroes gain about one level in each stage, and up to four more in all.
            if (stage.a_iChapter <= EarlyChapters)
                Assert.InRange(hero.a_iLevel, clearedStages, clearedStages + 4);

            hero.AddCharEXP(stage.a_lEXPinfo);
            clearedStages++;
        }

        Assert.Equal(ChapterCount * StagesOfChapter, clearedStages);
        Assert.InRange(hero.a_iLevel, HighestLevel - 6, HighestLevel);
    }

    /// <summary>A boss calls helpers during the fight, but players may leave them alive.</summary>
    [Fact]
    public void The_expected_rewards_of_a_boss_stage_do_not_include_those_of_helpers_that_the_boss_calls()
    {
        foreach (var stage in FindBossStages())
        {
            var monsters = FindMonstersWithoutHelpers(stage);
            long gold = stage.a_lGold + monsters.Sum(monster => monster.a_lDropGold);
            long experience = stage.a_lEXP + monsters.Sum(monster => monster.a_lDropEXP);

            // The expected rewards are those for the best result, which doubles them.
            Assert.Equal(2 * gold, stage.a_lGoldinfo);
            Assert.Equal(2 * experience, stage.a_lEXPinfo);
        }
    }

    /// <summary>Otherwise players would have to sell gear after every sweep.</summary>
    [Fact]
    public void A_new_bag_has_room_for_four_sweeps_of_any_stage_while_an_event_doubles_the_items()
    {
        const int Sweeps = 4;
        const int RunsOfSweep = 10;
        const int ItemsPerDrop = 2;
        int freeSlots = KQ_InvenLevelData.GetInvenLevelData(1)!.a_iMAX - (int)KQ_EquipPart.count;

        Assert.All(CampaignStages(), stage =>
            Assert.InRange(Sweeps * RunsOfSweep * ItemsPerDrop * stage.a_iDropMAX, 1, freeSlots)
        );
    }

    /// <summary>Returns all stages of the campaign in the order in which players clear them.</summary>
    private static IEnumerable<KQ_StageData> CampaignStages()
    {
        var stage = TestTables.Charts.GetData<KQ_StageData>(KQ_ChartType.Stage, KQ_Constant.m_iIntroStageID);
        while (stage != null)
        {
            yield return stage;
            stage = stage.a_vNext;
        }
    }

    private static List<KQ_StageData> FindBossStages()
    {
        // Every fourth stage of a chapter has a boss. The first chapter is written by hand, and has other rewards.
        var bossStages = CampaignStages().Where(stage => stage.a_iChapter > 1 && stage.a_iMission % 4 == 0).ToList();
        Assert.Equal((ChapterCount - 1) * StagesOfChapter / 4, bossStages.Count);
        return bossStages;
    }

    /// <summary>Returns the monsters of a boss stage, except for those that the boss calls during the fight.</summary>
    private static List<KQ_UnitData> FindMonstersWithoutHelpers(KQ_StageData stage)
    {
        // In the tables of all these stages, the helpers belong to the same two groups.
        int[] groupsOfHelpers = [4, 5];

        TestTables.LoadLevel(stage.a_strChartPath!);
        return KQ_GameMGR
            .a_inst.GetRows<KQ_SpawnData>(KQ_ChartType.Spawn)
            .Where(spawn => !groupsOfHelpers.Contains(spawn.a_iGroupID))
            .Select(spawn => KQ_GameMGR.a_inst.GetData<KQ_UnitData>(KQ_ChartType.Unit, spawn.a_iUnitID)!)
            .ToList();
    }

    private static KQ_CharacterDB CreateHero(KQ_ClassType heroClass)
    {
        var hero = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(KQ_ClassData.GetClassData(heroClass))!;
        TestTables.Charts.EquipStartPartsItem(hero);
        TestTables.Charts.AddAllSkill(hero);
        hero.UpdateSTATs();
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
        monster.ResetSKILLs(iSetID: 0);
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
