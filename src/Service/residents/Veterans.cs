using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// Creates heroes of any level, with the items, skills, cleared stages and resources that a player of that level has.
/// Residents, tests and developers use them.
/// </summary>
public static class Veterans
{
    /// <summary>The level from which such heroes have a set of ancient gear.</summary>
    private const int AncientGearLevel = 45;

    /// <summary>Below that level, they get better gear whenever they have gained so many levels.</summary>
    private const int LevelsPerGearTier = 12;

    /// <summary>Core levels from one tier of gear to the next.</summary>
    private const int CoreLevelsPerGearTier = 3;

    /// <summary>
    /// A developer's command that raises a player's hero to a level, with all that other players of that level have.
    /// </summary>
    /// <param name="nickname">
    /// The account. The command is "raise NICKNAME LEVEL", so this parameter has to be called "nickname".
    /// </param>
    [ServiceCommand("makes a player's hero a veteran, which the game learns when it next loads the account")]
    public static string? Raise(LocalService service, Account nickname, int level)
    {
        var account = nickname;

        // Null tells the developer that the command makes no sense.
        bool isPossibleLevel = level >= 1 && level <= KQ_LevelData.a_iLevelMAX;
        if (!isPossibleLevel)
            return null;

        var hero = Hero.FindCurrent(service, account.Serial);
        if (hero == null)
            return $"{account.Nickname} has no hero yet.";

        RaiseToLevel(hero, level);
        AncientKit.GiveToHero(hero);
        SmithyKit.GiveToHero(hero);
        FinishTutorialsOfClearedStages(hero);
        SkipLevelRewards(hero);
        return $"{account.Nickname} is of level {hero.Level}. Sign in again to see it.";
    }

    /// <summary>
    /// Creates a player with one hero of the given level, and signs the device in as that player. A hero of level 1 is
    /// the same as that of any new player.
    /// </summary>
    public static Hero CreatePlayer(LocalService service, string nickname, int level, string device, byte slot = 0)
    {
        string loginId = SignIn.Register(service.Db, device);
        var account = Account.Create(service, world: 1, loginId, KQ_AccountType.google, device);
        service.Db.Execute(
            $"UPDATE account SET nickname = {nickname}, last_login = {service.Now} WHERE serial = {account.Serial}"
        );
        return CreateHero(service, account.Serial, level, slot);
    }

    /// <summary>Creates a hero of the given level in an empty slot of an account, and selects that hero.</summary>
    public static Hero CreateHero(LocalService service, long account, int level, byte slot = 0)
    {
        var lineage = (KQ_InfluenceType)LocalRandom.Range((int)KQ_InfluenceType.None + 1, (int)KQ_InfluenceType.Count);
        int element = LocalRandom.Range(0, (int)KQ_ElementType.Count);
        var hero = Characters.Create(service, account, slot, lineage, element);
        Characters.SelectHero(hero);
        if (level > 1)
            RaiseToLevel(hero, level);
        return hero;
    }

    /// <summary>
    /// Raises a hero to a level, with everything that a player of that level has. The hero loses nothing, and keeps
    /// better gear, skills and results.
    /// </summary>
    public static void RaiseToLevel(Hero hero, int level)
    {
        var ledger = new Ledger(hero.Service, hero.Account, "raise");
        var levelRow = KQ_LevelData.GetLevelData(level)!;
        long experienceAtLevelStart = levelRow.a_lTotalEXP - levelRow.a_lEXP;
        ledger.AddExperience(hero, Math.Max(0, experienceAtLevelStart - hero.Experience));
        GiveGear(hero, ledger);
        RaiseSkills(hero.Record);
        ClearStages(hero);
        GiveResources(ledger, hero.Level);
        Costumes.GiveStarterCostumes(hero, ledger);
        hero.Save();
    }

    /// <summary>
    /// Returns the level that a hero usually has when they reach a stage. Until the end of chapter 4, each stage brings
    /// one level. After that, ten stages bring three levels.
    /// </summary>
    public static int LevelAt(KQ_StageData stage)
    {
        const int StagesPerChapter = 12;
        const int LastFastStage = 48;
        int stageNumber = (stage.a_iChapter - 1) * StagesPerChapter + stage.a_iMission;
        if (stageNumber <= LastFastStage)
            return stageNumber;
        return LastFastStage + (stageNumber - LastFastStage) * 3 / 10;
    }

    /// <summary>Marks the tutorials as finished that the hero would have seen in the cleared stages.</summary>
    private static void FinishTutorialsOfClearedStages(Hero hero)
    {
        foreach (var tutorial in KQ_GlobalChartMGR.a_inst.GetRows<KQ_TutorialGroupData>(KQ_ChartType.TutorialGroup))
        {
            var stage = hero.Record.GetStageDB(tutorial.a_iID);
            bool isCleared = stage != null && stage.a_eResult.IsVictory();
            if (isCleared)
                TutorialProgress.MarkFinished(hero.Service.Db, hero.Account, tutorial.a_eTYPE);
        }
    }

    /// <summary>
    /// Marks the rewards for the hero's levels as claimed. Otherwise, the game would announce one after another.
    /// Challenges also ask for levels, but players claim those in order.
    /// </summary>
    private static void SkipLevelRewards(Hero hero)
    {
        foreach (var mission in Missions.LoadKnown(hero.Service.Db, hero.Account))
        {
            var data = mission.Data!;
            int? requiredLevel = data.GetCondition(KQ_MissionConditionType.char_levelup)?.a_iGoalCount;
            bool isForHero = data.a_eMissionType == KQ_MissionType.loop && data.IsForSlot(hero.Slot);
            if (!isForHero || requiredLevel == null || requiredLevel > hero.Level)
                continue;

            var claimed = mission with { Progress = hero.Level, Complete = true, Rewarded = true };
            Missions.Store(hero.Service.Db, hero.Account, claimed);
        }
    }

    /// <summary>
    /// Gives and equips an item for each part of the body, unless the hero has a better one. The strength of an item is
    /// its core level. It is up to a tenth below the hero's level, so that heroes of the same level are not all the
    /// same.
    /// </summary>
    private static void GiveGear(Hero hero, Ledger ledger)
    {
        foreach (var row in ChooseGear(hero.Record))
        {
            int coreLevel = hero.Level - LocalRandom.Range(0, 1 + hero.Level / 10);
            var item = CreateItemOfCoreLevel(row, coreLevel);
            var equippedItem = hero.Record.GetGearItem(row.a_eEquipPartID);
            if (equippedItem != null && equippedItem.GetCoreLevel() >= item.GetCoreLevel())
                continue;

            bool isInBag = ledger.GrantItem(hero, item);
            if (isInBag)
                hero.Record.EquipGEAR(item);
        }
    }

    /// <summary>
    /// Returns the rows of a random set of gear that suits the hero's class and level. High levels get the pieces of
    /// their ancient set.
    /// </summary>
    private static IEnumerable<KQ_ItemData> ChooseGear(KQ_CharacterDB record)
    {
        var ancientForce = record.a_vAncientForce;
        bool getsAncientGear = record.a_iLevel >= AncientGearLevel && ancientForce != null;
        return getsAncientGear ? ChooseAncientGear(ancientForce!.a_iSetGroupID) : ChooseNormalGear(record);
    }

    /// <summary>Returns the pieces of an ancient set in one of its two variants.</summary>
    private static IEnumerable<KQ_ItemData> ChooseAncientGear(int setId)
    {
        int variant = LocalRandom.Range(0, 2);
        return KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == setId && row.a_btSetID == variant);
    }

    /// <summary>Returns gear of a random element, from the best tier that the hero has reached.</summary>
    private static IEnumerable<KQ_ItemData> ChooseNormalGear(KQ_CharacterDB record)
    {
        var element = (KQ_ElementType)LocalRandom.Range(0, (int)KQ_ElementType.Count);
        var tiers = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .Where(row => row is { a_eType: KQ_ItemType.gear, a_iSetGroup: 0 } && row.a_eElementType == element)
            .Where(row => record.CheckClassCode(row.a_iClassCode))
            .GroupBy(row => row.a_iCoreLevel / CoreLevelsPerGearTier)
            .OrderBy(tier => tier.Key);
        int reachedTiers = 1 + record.a_iLevel / LevelsPerGearTier;
        return tiers.Take(reachedTiers).Last().DistinctBy(row => row.a_eEquipPartID);
    }

    /// <summary>
    /// Creates an item that is as strong as possible within a core level. First chooses the highest possible grade, and
    /// then the highest possible level of the item (a_iUpgrade).
    /// </summary>
    private static KQ_GearItem CreateItemOfCoreLevel(KQ_ItemData row, int maxCoreLevel)
    {
        // The pieces of a set have at least the ancient grade. Other gear can have any grade.
        var grade = row.a_iSetGroup == 0 ? KQ_ItemGradeType.normal : KQ_ItemGradeType.ancient;
        const KQ_ItemGradeType highestGrade = KQ_ItemGradeType.imperishability;
        while (grade < highestGrade && CoreLevelOf(grade + 1, level: 1) <= maxCoreLevel)
            grade++;

        var item = Items.CreateItem(row, grade);
        while (item.a_iUpgrade < item.a_iMaxUpgrade && CoreLevelOf(grade, item.a_iUpgrade + 1) <= maxCoreLevel)
            item.a_iUpgrade++;
        item.UpdateSTATs();
        return item;

        float CoreLevelOf(KQ_ItemGradeType itemGrade, int level) =>
            KQ_ItemGradeData.GetItemGradeData(itemGrade)!.CoreLevelAt(level, row.a_iCoreLevel);
    }

    /// <summary>
    /// Teaches a hero all skills of the level, raises them to three quarters of the allowed skill level, and equips one
    /// of each group. The last quarter is left for the player.
    /// </summary>
    private static void RaiseSkills(KQ_CharacterDB record)
    {
        foreach (var skill in record.a_dicSKILLs.Values)
        {
            var row = skill.a_vCharSkillData!;

            // Heroes do not learn the skills of the ancient force by their level.
            if (row.a_bOfAncientForce || row.a_iCanLearnLevel > record.a_iLevel)
                continue;

            skill.a_IsLearning = true;
            int skillLevel = row.CharLevelToSkillLevel(record.a_iLevel) * 3 / 4;

            // Each stat of a skill, such as its damage, has a level of its own.
            foreach (ref int statLevel in skill.a_iSkillLevel.AsSpan())
                statLevel = Math.Max(statLevel, skillLevel);
            skill.UpdateSTATs();

            bool isGroupEquipped = record.GetBySkillGroups(row.a_eGroup).Any(record.IsEquippedSkills);
            if (!isGroupEquipped)
                record.EquipSkill(skill);
        }
    }

    /// <summary>
    /// Clears all stages below the hero's level with the best result, and opens the chapters up to there.
    /// </summary>
    private static void ClearStages(Hero hero)
    {
        var record = hero.Record;
        foreach (var row in KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage))
        {
            if (row.a_eType != KQ_StageType.mission || LevelAt(row) >= record.a_iLevel)
                continue;
            var stage = record.GetStageDB(row.a_iID);
            if (stage == null)
                continue;

            int chapterOfNextStage = (row.a_vNext ?? row).a_iChapter;
            record.a_iChapterID = Math.Max(record.a_iChapterID, chapterOfNextStage);
            if (stage.GetBestRank() != KQ_StageResult.Perfect)
                MarkAsPerfect(stage, row, hero.Service.Now);
        }
    }

    private static void MarkAsPerfect(KQ_StageDB stage, KQ_StageData row, DateTime now)
    {
        stage.a_iSucceeded[(int)KQ_StageResult.Perfect]++;
        stage.a_eResult = KQ_StageResult.Perfect;
        stage.a_timeLastClear = now;

        // The one-time reward of the stage counts as claimed.
        if (row.a_vExtraRewardDATA != null && stage.a_eExtraRewardSTATE == KQ_ExtraRewardSTATE.none)
            stage.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.complete;
    }

    private static void GiveResources(Ledger ledger, int level)
    {
        ledger.TopUp(gold, 500L * level * level);
        ledger.TopUp(odin, 50 * level);
        ledger.TopUp(fame, 20 * level);
        ledger.TopUp(hp_potion, level);
        for (var type = fire_halcon; type <= dark_halcon; type++)
            ledger.TopUp(type, 5 * level);
        for (var type = gold_boost; type <= suppress_boost; type++)
            ledger.TopUp(type, level / 2);
    }
}
