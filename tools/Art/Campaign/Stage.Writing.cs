using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

internal sealed partial record Stage
{
    private const int LastChapter = 24;

    private const float RewardRatePerGold = 0.001f;

    private const int SagePortrait = 2;

    private const float MaxChaseMetres = 20;

    private const float HeroDamagePerSecondInStage1 = 1600;

    private const int LeaderDropGroup = 1023;

    private const int LastStageWithEarlyDrops = 18;

    private static readonly string[] GuidePortraits =
    [
        "npc_portrait_04",
        "npc_001",
        "npc_003",
        "npc_005",
        "npc_portrait_06",
        "npc_portrait_05",
        "npc_portrait_01",
        "npc_004",
        "npc_002",
    ];

    private static readonly (int EarlyDropGroup, int LateDropGroup, string Icon)[] Drops =
    [
        (1021, 1022, "weapon"),
        (1024, 1027, "armor"),
        (1025, 1028, "sub_armor"),
        (1026, 1029, "accessory"),
    ];

    /// <summary>Values of btAddRewardsType in the stage table.</summary>
    private enum ExtraRewardType
    {
        Equipment = 0,
        Resource = 1,
        None = 255,
    }

    private (int EarlyDropGroup, int LateDropGroup, string Icon) OwnDrops =>
        PickInTurn(Drops, EarlierStagesWithoutLeader + Math.Max(Chapter.Number - 2, 0));

    private int DropGroup
    {
        get
        {
            if (HasLeader)
                return LeaderDropGroup;
            return CampaignNumber <= LastStageWithEarlyDrops ? OwnDrops.EarlyDropGroup : OwnDrops.LateDropGroup;
        }
    }

    private float TimeLimitFactor
    {
        get
        {
            float fightFactor = HasLeader || IsSiege ? 1.17f : 1;

            // Players are still learning in chapter 2, so give them more time than in later chapters. The time limits
            // of chapter 1 are written by hand.
            float chapterFactor = Chapter.Number == 2 ? 1.25f : 1;
            return fightFactor * chapterFactor;
        }
    }

    public void Write(TableWriter tables, CampaignPlan plan, Difficulty difficulty, MonsterSkills skills)
    {
        var level = new LevelWriter(tables, this);
        level.Write();
        float strength = difficulty.StrengthOf(CampaignNumber);
        foreach (var skillRow in skills.RowsFor(CampaignNumber, strength))
            level.AddRow("unit_skill", skillRow);

        // The rating Perfect doubles all rewards, so the stage itself pays half.
        var rewards = new StageRewards(
            level.Monsters,
            gold: difficulty.GoldOf(CampaignNumber) / 2 * (HasLeader ? 1.5f : 1),
            experience: difficulty.ExperienceOf(CampaignNumber) / 2 * (HasLeader ? 1.2f : 0.94f)
        );
        foreach (var monster in level.Monsters.Distinct())
            WriteMonster(tables, level, monster, strength, rewards);

        WriteRow(tables, plan, difficulty, level, rewards);
    }

    private void WriteMonster(
        TableWriter tables,
        LevelWriter level,
        StageMonster monster,
        float strength,
        StageRewards rewards
    )
    {
        int? elementType = ElementTypeOf(monster);
        bool isBoss = monster.Rank == MonsterRank.Boss;
        string variant = VariantOf(monster);
        string template = isBoss ? $"chief_{Chapter.Number}" : variant;
        string nameKey = isBoss
            ? tables.AddText($"boss_{Chapter.Number}", Chapter.ReadText("bossName"))
            : tables.AddText(
                $"foe_{variant}_{(int)monster.Rank}",
                monster.NameWith(elementType == null ? "" : Chapter.Element)
            );
        level.AddRow(
            "unit",
            ("iID", monster.Id),
            ("strNameKey", nameKey),
            ("strModel", $"Prefabs/Units/{template}"),
            ("fScale", monster.Scale),
            ("fRange", 30),
            ("fReturn", Route.Passages is [] ? null : MaxChaseMetres),
            ("fSelectWeight", monster.IsLeader ? 2 : null),
            ("btCanAttack", 1),
            ("btCanPushed", monster.IsLeader ? 0 : 1),
            ("iHP", Stat(monster.Health)),
            ("iAP", Stat(monster.Attack)),
            ("iDP", Stat(monster.Kind.Defence)),
            ("iAL", Stat(200)),
            ("iDL", Stat(monster.Kind.Evasion)),
            ("iCriticalAL", Stat(60)),
            ("iCriticalDL", Stat(200)),
            ("iCriticalAP", Stat(55)),
            ("iCriticalDP", Stat(20)),
            ("btElementType", elementType),
            ("iElementAP", elementType == null ? null : Stat(20)),
            ("iElementDP", elementType == null ? null : Stat(30)),
            ("lDropGold", rewards.GoldOf(monster)),
            ("lDropEXP", rewards.ExperienceOf(monster)),
            ("iDropGroup", monster.IsMinion ? null : DropGroup),
            ("iDropRate", rewards.DropRateOf(monster))
        );
        foreach (var row in monster.AIRows(Chapter.Number, Difficulty.HeavyRateOf(CampaignNumber)))
            level.AddRow("ai", row);

        long Stat(float factor) => StageRewards.RoundToThreeDigits(factor * strength);
    }

    private void WriteRow(
        TableWriter tables,
        CampaignPlan plan,
        Difficulty difficulty,
        LevelWriter level,
        StageRewards rewards
    )
    {
        float timeLimit = TimeLimitOf(level);
        var (lowestGrade, highestGrade) = Difficulty.DropGradesOf(Chapter.Number, HasLeader);
        var (extraType, extraId, extraCount) = ExtraReward();
        bool isLastOfCampaign = CampaignNumber == LastChapter * StagesPerChapter;
        string? warningKey = AddWarning(tables);
        string nameKey = tables.AddText(LevelName, NameIn(plan));
        string guideTextKey = AddGuideText(tables);
        tables.Add(
            "stage",
            ("iID", Id),
            ("strNameKey", nameKey),
            ("btType", 0),
            ("iChapter", Chapter.Number),
            ("iMission", Number),
            ("iCoreLevel", Difficulty.AdvisedRatingOf(CampaignNumber)),
            ("strScenePath", $"stage_{PlaceName}"),
            ("strChartPath", LevelName),
            ("strStageImageNameKey", $"picture_{PlaceKind}"),
            ("iRequiredID", IdOf(CampaignNumber - 1)),
            ("iPrevID", IdOf(CampaignNumber - 1)),
            ("iNextID", isLastOfCampaign ? null : IdOf(CampaignNumber + 1)),
            // Time limits in seconds for the ratings Perfect, Good and Not bad.
            ("fTime0", timeLimit),
            ("fTime1", MathF.Round(timeLimit * 0.3f) * 5),
            ("fTime2", MathF.Max(timeLimit * 3, 180)),
            ("lUseAdventurePoint", 4 + (Chapter.Number + 3) / 8 + (HasLeader ? 1 : 0)),
            ("lGold", rewards.GoldForVictory),
            ("lEXP", rewards.ExperienceForVictory),
            ("lGoldinfo", rewards.GoldOfPerfectRun),
            ("lEXPinfo", rewards.ExperienceOfPerfectRun),
            ("iDropGroup", DropGroup),
            ("iDropMAX", StageRewards.MaxDrops),
            ("iDropGradeMIN", lowestGrade),
            ("iDropGradeMAX", highestGrade),
            ("fRewardRate", MathF.Round(difficulty.GoldOf(CampaignNumber) * RewardRatePerGold, 1)),
            ("btAddRewardsType", (int)extraType),
            ("iAddRewardsID", extraId),
            ("iAddRewardsCount", extraCount),
            ("iObjectIndex", ExtraRewardPictureIndex()),
            ("iBossID1", HasLeader ? 301 : null),
            ("btPotion", Difficulty.PotionsPerMinute(Chapter.Number)),
            ("fPotionTime", 60),
            ("btRevival", 3),
            ("iRevivalCost", 10),
            ("fRevivalRemainSec", 10),
            ("btCamType", 1),
            ("fCamPitch", 31),
            ("fStartX", Route.Start.X),
            ("fStartY", Route.Clearings[0].Height),
            ("fStartZ", Route.Start.Y),
            ("iGambleGroup", DropGroup),
            ("strTabIcon", $"achieve_{(HasLeader ? "weapon" : OwnDrops.Icon)}"),
            ("strGainMaxGrade", "text_key_gain_max_grade"),
            ("strNpcSprite", PickInTurn(GuidePortraits, CampaignNumber)),
            ("strNpcTalkkey", guideTextKey),
            ("strMsgText", warningKey),
            ("iMsgNPCIndex", warningKey == null ? null : SagePortrait)
        );
    }

    private float TimeLimitOf(LevelWriter level)
    {
        float healthInStage1 = level.Monsters.Sum(monster => monster.Health);
        float fightSeconds = healthInStage1 / HeroDamagePerSecondInStage1 * TimeLimitFactor;
        return MathF.Round((level.IdleSeconds + fightSeconds) / 5) * 5;
    }

    private BilingualText NameIn(CampaignPlan plan)
    {
        var land = Chapter.ReadText("land");
        var siteName = plan.SiteNamesIn(PlaceKind)[Number - 1];
        return new($"{land.English} {siteName.English}", $"{land.Korean} {siteName.Korean}");
    }

    private string AddGuideText(TableWriter tables)
    {
        string name = $"{LevelName}_talk";
        bool isInTextTables = Chapter.GuideTexts is [];
        return isInTextTables ? $"text_key_{name}" : tables.AddText(name, Chapter.GuideTexts[Number - 1]);
    }

    private string? AddWarning(TableWriter tables)
    {
        bool hasWarning = Number == StagesPerChapter && Chapter.Warning != null;
        return hasWarning ? tables.AddText($"{LevelName}_warning", Chapter.Warning!.Value) : null;
    }

    /// <summary>
    /// Returns the extra reward for a hero's first victory in this stage. The type is
    /// <see cref="ExtraRewardType.None"/> if the stage has no extra reward.
    /// </summary>
    private (ExtraRewardType Type, int? Id, int? Count) ExtraReward()
    {
        const int odin = 2;
        const int mysteryKey = 501;
        const int firstHalcon = 101;
        int halcon = firstHalcon + (Chapter.Number * 3 + Number / 5) % 5;
        return Number switch
        {
            4 => (ExtraRewardType.Resource, odin, 30 + 5 * Chapter.Number),
            6 => (ExtraRewardType.Equipment, LeaderDropGroup, 1),
            2 or 8 or 10 => (ExtraRewardType.Resource, halcon, 10 + 4 * Chapter.Number),
            // New gear replaces what the game offers to equip, and the last boss drops the best finds of the chapter.
            StagesPerChapter => (ExtraRewardType.Resource, mysteryKey, 1),
            _ => (ExtraRewardType.None, null, null),
        };
    }

    private int? ExtraRewardPictureIndex() =>
        Number switch
        {
            4 => 0,
            2 or 8 or 10 => 1,
            6 => 2,
            StagesPerChapter => 4,
            _ => null,
        };
}
