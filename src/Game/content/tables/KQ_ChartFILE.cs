/*
 * Ties the names under which tables are stored in a file to the types under which the game keeps
 * them. The list for the whole game is built once, when the class is initialised, while each
 * request for a level's file builds a new description from the path. Both go through the same
 * helper, which splits pairs of type and name into two parallel arrays. KQ_ChartMGR then walks
 * these arrays by index: it takes the rows stored under the name, creates them with the row class
 * of the type, and puts them into the table of that type. Tables are loaded in the order in which
 * they are listed.
 */
namespace Orvane.Game;

/// <summary>Describes a file with tables: its name, and the tables that it contains.</summary>
public sealed class KQ_ChartFILE(string strFileName, string[] vChartNames, KQ_ChartType[] vChartTypes)
{
    /// <summary>Folder of the files with the tables of a level.</summary>
    public const string m_strLevelFolder = "stage/";

    /// <summary>Name of the file with the tables that only the service reads. Players do not download it.</summary>
    public const string m_strServiceFile = "service-tables.json";

    /// <summary>
    /// Has neither the root folder nor the extension, because KQ_ChartMGR.Load appends
    /// m_strChartExt and ReadBestCopy puts the folder of the downloaded or installed files in
    /// front. For example, "kq_item_chart" is read as "/Charts/kq_item_chart.quib" below the data
    /// folder or the shipped folder. For a level the name already begins with "stage/", which
    /// OfLevel adds, so the path given to OfLevel must not contain it.
    /// </summary>
    public readonly string m_strFileName = strFileName;

    /// <summary>Names of the tables in the file. The next array has their types, in the same order.</summary>
    public readonly string[] m_vChartNames = vChartNames;
    /// <summary>
    /// Must be as long as the array of names, because the loaders count by the names and use the
    /// same index here. In "kq_mission_chart", index 1 is "KQ_CONDITION_CHART" in one array and
    /// MissionCondition in the other; a shifted entry would create rows of the wrong class in the
    /// wrong table. The type must also lie in the range of the manager that loads the file.
    /// Otherwise GetChartDB returns null and the rows are dropped without an error. Only the
    /// reference is read-only, so callers must not change the elements.
    /// </summary>
    public readonly KQ_ChartType[] m_vChartTypes = vChartTypes;

    /// <summary>All files with tables that are valid for the whole game.</summary>
    public static IReadOnlyList<KQ_ChartFILE> a_vGlobalFILEs { get; } =
    [
        Of(
            "kq_class_chart",
            (KQ_ChartType.Class, "KQ_CLASS_CHART"),
            (KQ_ChartType.Formula, "KQ_FORMULA_CHART"),
            (KQ_ChartType.Level, "KQ_LEVEL_CHART"),
            (KQ_ChartType.CoreLevel, "KQ_CORE_LEVEL_CHART"),
            (KQ_ChartType.InvenLevel, "KQ_INVENTORY_LEVEL_CHART"),
            (KQ_ChartType.FX, "KQ_FX_CHART"),
            (KQ_ChartType.RaidHelper, "KQ_RAID_HELPER"),
            (KQ_ChartType.AutoSell, "KQ_AUTO_SELL_CHART"),
            (KQ_ChartType.MiniGame, "KQ_MINIGAME_CHART"),
            (KQ_ChartType.MiniGameIcon, "KQ_MINIGAME_ICON_CHART"),
            (KQ_ChartType.MiniGameHit, "KQ_MINIGAME_HITGRADE_CHART"),
            (KQ_ChartType.MercenaryGrade, "KQ_MERCENARY_CHART"),
            (KQ_ChartType.WeekMercenaryGrade, "KQ_MERCENARY_REWARD_CHART"),
            (KQ_ChartType.MercenaryExp, "KQ_MERCENARY_EXP_CHART")
        ),
        Of(
            "kq_item_chart",
            (KQ_ChartType.Item, "KQ_ITEM_CHART"),
            (KQ_ChartType.CostumeItem, "KQ_COSTUME_CHART"),
            (KQ_ChartType.CostumePrice, "KQ_COSTUME_PRICE_CHART"),
            (KQ_ChartType.ItemGrade, "KQ_ITEM_GRADE_CHART"),
            (KQ_ChartType.ItemExt, "KQ_ITEM_EXT_CHART"),
            (KQ_ChartType.ItemOption, "KQ_ITEM_OPTION_CHART"),
            (KQ_ChartType.ItemGroup, "KQ_ITEM_GROUP_CHART"),
            (KQ_ChartType.ItemCategory, "KQ_ITEM_CATEGORY_CHART"),
            (KQ_ChartType.ItemChemi, "KQ_ITEM_CHEMI_CHART"),
            (KQ_ChartType.ChemiGrade, "KQ_CHEMI_GRADE_CHART"),
            (KQ_ChartType.Resource, "KQ_RESOURCE_ITEM_CHART"),
            (KQ_ChartType.Boost, "KQ_BOOST_CHART"),
            (KQ_ChartType.Reinforce, "KQ_REINFORCE_CHART"),
            (KQ_ChartType.Ancient_Skill_Liberate, "KQ_ANCIENT_SKILL_LIBERATE_CHART")
        ),
        Of(
            "kq_mission_chart",
            (KQ_ChartType.Mission, "KQ_MISSION_CHART"),
            (KQ_ChartType.MissionCondition, "KQ_CONDITION_CHART")
        ),
        Of(
            "kq_skill_chart",
            (KQ_ChartType.CharSkill, "KQ_CHARSKILL_CHART"),
            (KQ_ChartType.CharSkillLevel, "KQ_CHARSKILL_LEVEL_CHART"),
            (KQ_ChartType.Ancient_skillgroup, "KQ_ANCIENT_SKILLGROUP_CHART")
        ),
        Of(
            "kq_stage_chart",
            (KQ_ChartType.Chapter, "KQ_CHAPTER_CHART"),
            (KQ_ChartType.Stage, "KQ_STAGE_CHART"),
            (KQ_ChartType.BotData, "KQ_STAGE_BOT_CHART"),
            (KQ_ChartType.BattleFieldData, "KQ_BATTLEFIELD_CHART"),
            (KQ_ChartType.MonSpawn, "KQ_SVR_MONSPAWN_CHART"),
            (KQ_ChartType.BattleFieldDefine, "KQ_BATTLEFIELD_DEFINE"),
            (KQ_ChartType.LinkResource, "KQ_LINK_RESOURCE_CHART")
        ),
        Of(
            "kq_message_chart",
            (KQ_ChartType.Message, "KQ_MESSAGE_CHART"),
            (KQ_ChartType.Language, "KQ_LANGUAGE_CHART")
        ),
        Of("kq_showoff_chart", (KQ_ChartType.Showoff, "KQ_SHOWOFF_CHART")),
        Of(
            "kq_weekly_reward_chart",
            (KQ_ChartType.ArenaReward, "KQ_1VS1ARENA_REWARD_CHART"),
            (KQ_ChartType.GuildTerritoyReward, "KQ_TERRITORY_REWARD_CHART"),
            (KQ_ChartType.MeleeLeague, "KQ_MELEE_LEAGUE_CHART"),
            (KQ_ChartType.MeleeGrade, "KQ_MELEE_GRADE_CHART"),
            (KQ_ChartType.Buff, "KQ_BUFF_CHART"),
            (KQ_ChartType.BuffLink, "KQ_BUFF_LINK_CHART"),
            (KQ_ChartType.BuffOption, "KQ_BUFF_OPTION_CHART")
        ),
        Of(
            "kq_tutorial_chart",
            (KQ_ChartType.TutorialGroup, "KQ_TUTORIAL_GROUP_CHART"),
            (KQ_ChartType.TutorialUI, "KQ_TUTORIAL_UI_CHART"),
            (KQ_ChartType.Tutorial, "KQ_TUTORIAL_CHART")
        ),
        Of(
            "kq_guild_chart",
            (KQ_ChartType.GuildBasic, "KQ_GUILD_BASIC_CHART"),
            (KQ_ChartType.GuildSymbolColor, "KQ_GUILD_SYMBOL_COLOR_CHART"),
            (KQ_ChartType.GuildSymbolMark, "KQ_GUILD_SYMBOL_MARK_CHART"),
            (KQ_ChartType.GuildSymbolFrame, "KQ_GUILD_SYMBOL_FRAME_CHART"),
            (KQ_ChartType.GuildRecruitLevel, "KQ_GUILD_RECRUIT_LEVEL_CHART"),
            (KQ_ChartType.GuildRecruitType, "KQ_GUILD_RECRUIT_TYPE_CHART"),
            (KQ_ChartType.GuildGrade, "KQ_GUILD_GRADE_CHART"),
            (KQ_ChartType.GuildPosition, "KQ_GUILD_POSITION_CHART"),
            (KQ_ChartType.GuildExpMethod, "KQ_GUILDEXP_GET_METHOD_CHART"),
            (KQ_ChartType.GuildTerritoryBasic, "KQ_GUILD_TERRITORY_BASIC_CHART"),
            (KQ_ChartType.GuildTerritoryMap, "KQ_GUILD_TERRITORY_MAP_CHART"),
            (KQ_ChartType.GuildSkill, "KQ_GUILD_SKILL_CHART"),
            (KQ_ChartType.GuildTier, "KQ_GUILD_TIER_CHART"),
            (KQ_ChartType.GuildBonusReinforce, "KQ_BONUS_REINFORCE_CHART"),
            (KQ_ChartType.GuildPlunderReward, "KQ_GUILD_PLUNDER_REWARD_CHART")
        ),
        Of("kq_shop_chart", (KQ_ChartType.BannerGuide, "KQ_BANNER_GUIDE")),
    ];

    /// <summary>Returns the file with the tables of a level.</summary>
    /// <param name="strChartPath">The path in the row of the stage.</param>
    public static KQ_ChartFILE OfLevel(string strChartPath) =>
        Of(
            m_strLevelFolder + strChartPath,
            (KQ_ChartType.Trigger, "KQ_TRIGGER_CHART"),
            (KQ_ChartType.Action, "KQ_ACTION_CHART"),
            (KQ_ChartType.Unit, "KQ_UNIT_CHART"),
            (KQ_ChartType.UnitSkill, "KQ_UNITSKILL_CHART"),
            (KQ_ChartType.AI, "KQ_AI_CHART"),
            (KQ_ChartType.Spawn, "KQ_SPAWN_CHART"),
            (KQ_ChartType.SpawnGroup, "KQ_SPAWNGROUP_CHART")
        );

    /// <summary>
    /// Takes each type together with its name, so that the two arrays cannot differ in length or
    /// order: ConvertAll keeps both. "kq_shop_chart" with its single pair becomes
    /// ["KQ_BANNER_GUIDE"] and [BannerGuide]. The pairs put the type first, but the constructor
    /// expects the names first. List a type only once for each manager, because loading a table
    /// replaces all its rows, and a second entry would discard those of the first. Without pairs
    /// both arrays are empty, and loading the file changes no table.
    /// </summary>
    private static KQ_ChartFILE Of(string strFileName, params (KQ_ChartType Type, string Name)[] vTables) =>
        new(
            strFileName,
            Array.ConvertAll(vTables, vTable => vTable.Name),
            Array.ConvertAll(vTables, vTable => vTable.Type)
        );
}
