using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>Gives a hero what playing up to a level would have brought.</summary>
public static class Veterans
{
    private const int Lineages = 4;

    // The level from which a hero wears an ancient set, and the levels that each plain tier below it lasts.
    private const int AncientLevel = 45;
    private const int LevelsATier = 12;

    [ServiceCommand("makes a player's hero a veteran, which the game learns when it next loads the account")]
    public static string? Raise(LocalService service, Account nickname, int level)
    {
        if (level < 1 || level > KQ_LevelData.a_iLevelMAX)
            return null;
        if (Hero.FindCurrent(service, nickname.Serial) is not { } hero)
            return $"{nickname.Nickname} has no hero yet.";
        Raise(hero, level);
        AncientKit.GiveToHero(hero);
        SmithyKit.GiveToHero(hero);

        // He has been to the places behind him.
        foreach (var row in KQ_GlobalChartMGR.a_inst.GetRows<KQ_TutorialGroupData>(KQ_ChartType.TutorialGroup))
        {
            if (hero.Record.GetStageDB(row.a_iID) is { a_eResult: < KQ_StageResult.Count })
                TutorialProgress.MarkFinished(hero, row.a_eTYPE);
        }
        return $"{nickname.Nickname} is of level {hero.Level}. Sign in again to see it.";
    }

    /// <summary>
    /// A new player with one hero of that level, as whom the device is signed in. At level 1 it is a new hero like any.
    /// </summary>
    public static Hero Make(LocalService service, string nickname, int level, string device, byte slot = 0)
    {
        var account = Account.Create(service, 1, SignIn.Register(service.Db, device), KQ_AccountType.google, device);
        service.Db.Execute(
            $"UPDATE account SET nickname = {nickname}, last_login = {service.Now} WHERE serial = {account.Serial}"
        );
        return CreateHero(service, account.Serial, level, slot);
    }

    /// <summary>A hero of that level in an empty slot of an account, which then plays it.</summary>
    public static Hero CreateHero(LocalService service, long account, int level, byte slot = 0)
    {
        var lineage = (KQ_InfluenceType)LocalRandom.Range(1, Lineages + 1);
        var hero = Characters.Create(service, account, slot, lineage, LocalRandom.Range(0, (int)KQ_ElementType.Count));
        Characters.SelectHero(hero);
        if (level > 1)
            Raise(hero, level);
        return hero;
    }

    /// <summary>It only ever adds: what the hero has already, or has better, stays.</summary>
    public static void Raise(Hero hero, int level)
    {
        var ledger = new Ledger(hero.Service, hero.Account, "raise");
        var row = KQ_LevelData.GetLevelData(level)!;
        ledger.AddExperience(hero, Math.Max(0, row.a_lTotalEXP - row.a_lEXP - hero.Experience));
        Outfit(hero, ledger);
        Teach(hero.Record);
        ClearStages(hero);
        Enrich(ledger, hero.Level);
        Costumes.GiveStarterCostumes(hero, ledger);
        hero.Save();
    }

    private static void Outfit(Hero hero, Ledger ledger)
    {
        foreach (var row in GearFor(hero.Record))
        {
            var item = OfCoreLevel(row, hero.Level - LocalRandom.Range(0, 1 + hero.Level / 10));
            if (
                !(hero.Record.GetGearItem(row.a_eEquipPartID)?.GetCoreLevel() >= item.GetCoreLevel())
                && ledger.Grant(hero, item)
            )
            {
                hero.Record.EquipGEAR(item);
            }
        }
    }

    private static IEnumerable<KQ_ItemData> GearFor(KQ_CharacterDB record)
    {
        if (record is { a_iLevel: >= AncientLevel, a_vAncientForce: { } force })
        {
            int variant = LocalRandom.Range(0, 2);
            return KQ_ItemData.a_vBookItemData.Where(row =>
                row.a_iSetGroup == force.a_iSetGroupID && row.a_btSetID == variant
            );
        }

        var element = (KQ_ElementType)LocalRandom.Range(0, (int)KQ_ElementType.Count);
        var tiers = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .Where(row => row is { a_eType: KQ_ItemType.gear, a_iSetGroup: 0 } && row.a_eElementType == element)
            .Where(row => record.CheckClassCode(row.a_iClassCode))
            .GroupBy(row => row.a_iCoreLevel)
            .OrderBy(tier => tier.Key);
        return tiers.Take(1 + record.a_iLevel / LevelsATier).Last().DistinctBy(row => row.a_eEquipPartID);
    }

    /// <summary>At the best grade and level that stay within the core level.</summary>
    private static KQ_GearItem OfCoreLevel(KQ_ItemData row, int coreLevel)
    {
        float CoreLevel(KQ_ItemGradeType grade, int level) =>
            KQ_ItemGradeData.GetItemGradeData(grade)!.CoreLevelAt(level, row.a_iCoreLevel);
        var grade = row.a_iSetGroup == 0 ? KQ_ItemGradeType.normal : KQ_ItemGradeType.ancient;
        while (grade < KQ_ItemGradeType.imperishability && CoreLevel(grade + 1, 1) <= coreLevel)
            grade++;

        var item = Items.Make(row, grade);
        while (item.a_iUpgrade < item.a_iMaxUpgrade && CoreLevel(grade, item.a_iUpgrade + 1) <= coreLevel)
            item.a_iUpgrade++;
        item.UpdateSTATs();
        return item;
    }

    // Not quite to the limit, so that a raised player has something left to raise.
    private static void Teach(KQ_CharacterDB record)
    {
        foreach (var skill in record.a_dicSKILLs.Values)
        {
            var row = skill.a_vCharSkillData!;
            if (row.a_bOfAncientForce || row.a_iCanLearnLevel > record.a_iLevel)
                continue;
            skill.a_IsLearning = true;
            foreach (ref int level in skill.a_iSkillLevel.AsSpan())
                level = Math.Max(level, row.CharLevelToSkillLevel(record.a_iLevel) * 3 / 4);
            skill.UpdateSTATs();
            if (!record.GetBySkillGroups(row.a_eGroup).Any(record.IsEquippedSkills))
                record.EquipSkill(skill);
        }
    }

    /// <summary>
    /// Which a hero has who comes to that stage: up to the end of chapter 4 each brings one, and then it takes several.
    /// </summary>
    public static int LevelAt(KQ_StageData stage)
    {
        const int inAChapter = 12,
            steepUntil = 48;
        int place = (stage.a_iChapter - 1) * inAChapter + stage.a_iMission;
        return place <= steepUntil ? place : steepUntil + (place - steepUntil) * 3 / 10;
    }

    private static void ClearStages(Hero hero)
    {
        var record = hero.Record;
        foreach (var row in KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage))
        {
            if (
                row.a_eType != KQ_StageType.mission
                || LevelAt(row) >= record.a_iLevel
                || record.GetStageDB(row.a_iID) is not { } stage
            )
            {
                continue;
            }
            record.a_iChapterID = Math.Max(record.a_iChapterID, (row.a_vNext ?? row).a_iChapter);
            if (stage.GetBestRank() == KQ_StageResult.Perfect)
                continue;
            stage.a_iSucceeded[(int)KQ_StageResult.Perfect]++;
            (stage.a_eResult, stage.a_timeLastClear) = (KQ_StageResult.Perfect, hero.Service.Now);
            if (row.a_vExtraRewardDATA != null && stage.a_eExtraRewardSTATE == KQ_ExtraRewardSTATE.none)
                stage.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.complete;
        }
    }

    private static void Enrich(Ledger ledger, int level)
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
