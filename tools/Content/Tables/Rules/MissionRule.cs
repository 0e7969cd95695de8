/*
 * Checks missions in two passes. The first takes each mission alone: its id, its link to the
 * mission before and, except for the attendance types, its conditions. The second groups the
 * missions by type and checks whether the random types offer enough to draw from. The three lists
 * of conditions decide which conditions a mission may have and which of them must carry
 * btProgress.
 */
using Orvane.Game;
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Content;

internal sealed class MissionRule : TableRule
{
    /// <summary>
    /// Also the distance between the first ids of two neighbouring chapters, such as 20001 and
    /// 20101.
    /// </summary>
    private const int IdsPerChapter = 100;

    /// <summary>The sixth challenge of each chapter is to reach a certain hero level.</summary>
    private const int LevelChallengeIndex = 5;

    /// <summary>
    /// These are rejected for all types of missions, whereas ChallengeConditions are rejected only
    /// outside of challenges.
    /// </summary>
    private static readonly KQ_MissionConditionType[] UncountedConditions =
    [
        boss_kill,
        firststage_complete,
        suppresion_try,
        guildarena_try,
        guildarena_winstreak,
        satan_try,
        earn_costume,
        gamefriend_reg,
        friend_connect,
        friend_graduate,
        account_reg,
        guild_attend,
        earn_friendshippoint,
        friend_invite,
        gacha_normal,
        condition_stage,
        arena_win,
        guildarena_win,
    ];

    /// <summary>Only missions of the type "challenge" can have these conditions.</summary>
    private static readonly KQ_MissionConditionType[] ChallengeConditions =
    [
        kaya_floor,
        boost_use,
        guild_join,
        tribute_use,
        realtimeraid_try,
        liberate_ancient_item_acquisition,
        ancient_active_liberate,
        ancient_category_passive_liberate,
    ];

    /// <summary>Conditions that only restrict another condition, such as "only in chapter 3".</summary>
    private static readonly KQ_MissionConditionType[] FilterConditions =
    [
        condition_chapter,
        condition_itemgrade,
        condition_class,
        stage_type,
        weapon_lv,
        armor_lv,
        accessory_lv,
    ];

    protected override void Check()
    {
        // A lookup returns an empty sequence for an unknown key. A mission without conditions
        // therefore reaches CheckConditions with an empty list and is reported there, instead of
        // causing an exception.
        var conditionsByMission = Tables[KQ_ChartType.MissionCondition].ToLookup(row => row.Int("iMissionID"));
        foreach (var mission in Tables[KQ_ChartType.Mission])
        {
            Require(
                HasValidIdAndPreviousMission(mission),
                mission,
                "The id, iLinkMission or iStageID does not fit to its list"
            );
            if (TypeOf(mission) is not (attend or newbie_attend))
                CheckConditions(mission, [.. conditionsByMission[mission.Id]]);
        }

        foreach (var missions in Tables[KQ_ChartType.Mission].GroupBy(TypeOf))
        {
            // Only daily, weekly and monthly missions are chosen at random.
            if (missions.Key <= monthly)
                CheckRandomMissions(missions);
        }
    }

    private static KQ_MissionType TypeOf(TableRow mission) => (KQ_MissionType)mission.Int("btType");

    private static bool HasValidIdAndPreviousMission(TableRow mission)
    {
        int id = mission.Id;
        int previousMission = mission.Int("iLinkMission");
        // Subtracting 1 before the remainder keeps the hundredth id in its own list: 20100 gives
        // 20100 - 99 = 20001, and 20101 gives 20101 - 0 = 20101.
        int firstIdOfList = id - (id - 1) % IdsPerChapter;
        // Used only for the attendance types, which form one chain: 50001 must link to 0, and
        // 50002 to 50001.
        int previousDay = id == firstIdOfList ? 0 : id - 1;
        return TypeOf(mission) switch
        {
            loop => id is >= 1001 and <= 9999,
            challenge => IsValidChallenge(mission, previousMission, firstIdOfList),
            attend => id is >= 50001 and <= 50028 && previousMission == previousDay,
            newbie_attend => id is >= 60001 and <= 60007 && previousMission == previousDay,
            _ => previousMission == 0,
        };
    }

    private static bool IsValidChallenge(TableRow mission, int previousMission, int firstIdOfChapter)
    {
        int index = KQ_MissionMGR.GetChallengeIndex(mission.Id);
        bool hasValidId = mission.Id is > 20000 and <= 20900 && index <= KQ_MissionMGR.PrizeIndex;

        int rewardGroup = mission.Int("iStageID");
        // Only the level challenge has a reward group. In the chapter that starts at 20101, it
        // must be 20101 + 5 = 20106. The other challenges need 0.
        int expectedRewardGroup = index == LevelChallengeIndex ? firstIdOfChapter + index : 0;

        // The chain of challenges runs across chapters: the first challenge of a chapter follows
        // the prize mission of the chapter before. Only the very first challenge has no
        // predecessor.
        int lastChallengeOfPreviousChapter = firstIdOfChapter - IdsPerChapter + KQ_MissionMGR.PrizeIndex;
        int expectedPrevious;
        if (index > 0)
            expectedPrevious = firstIdOfChapter + index - 1;
        else if (mission.Id == KQ_MissionMGR.m_iSTART_CHALLENGE_MISSION_ID)
            expectedPrevious = 0;
        else
            expectedPrevious = lastChallengeOfPreviousChapter;
        return hasValidId && rewardGroup == expectedRewardGroup && previousMission == expectedPrevious;
    }

    /// <summary>
    /// GroupBy never creates an empty group, so First() always finds a row. It carries the reports
    /// that concern the whole type.
    /// </summary>
    private void CheckRandomMissions(IGrouping<KQ_MissionType, TableRow> missions)
    {
        int countForNewPlayers = missions.Count(row => row.Number("fRate") >= 1 && row.Int("iStageID") == 0);
        Require(
            countForNewPlayers >= KQ_MissionMGR.m_iMAX_MISSION - 1,
            missions.First(),
            "New players need at least four missions that have an fRate and no iStageID"
        );

        var adventures = missions
            .Where(row => row.Int("btStageType", byte.MaxValue) == (int)KQ_StageType.mission)
            .Select(row => row.Id)
            .ToList();
        // The ids are compared in table order, so the same ids in another order fail. The discard
        // requires a fifth entry with any id, so a list of only 107 to 110 fails too.
        if (missions.Key == daily && adventures is not [107, 108, 109, 110, _, ..])
        {
            Report(
                missions.First(),
                "The daily adventures (btStageType mission) must begin with 107 to 110, which the world map shows, "
                    + "and end with one that is never drawn"
            );
        }
    }

    private void CheckConditions(TableRow mission, List<TableRow> conditions)
    {
        // Together with the check of filters below, this means one condition that counts and
        // otherwise only filters. None at all is as wrong as two.
        Require(
            conditions.Count(row => row.Int("btProgress") != 0) == 1,
            mission,
            "Exactly one of its conditions must have btProgress"
        );
        bool isChallenge = TypeOf(mission) == challenge;
        foreach (var row in conditions)
        {
            var type = (KQ_MissionConditionType)row.Int("btConditionType");
            // For example, guild_join is counted in a challenge but not in a daily mission, and
            // boss_kill is counted in neither.
            bool isCounted =
                !UncountedConditions.Contains(type) && (isChallenge || !ChallengeConditions.Contains(type));
            Require(isCounted, row, $"The game does not count {type} for such a mission");

            bool isFilter = FilterConditions.Contains(type);
            bool hasProgress = row.Int("btProgress") != 0;
            // The two values must differ: a filter without btProgress passes, and so does a
            // counting condition with it. Both other combinations are reported.
            Require(
                isFilter != hasProgress,
                row,
                isFilter ? $"{type} counts nothing, so btProgress must be 0" : $"{type} needs btProgress"
            );
            int goal = row.Int("lGoalCount");
            Require(goal > 0, row, "lGoalCount must be above 0");

            // A chapter result of 0 requires a goal of 1. The number matters only for
            // challenge_complete.
            int chapter = KQ_MissionMGR.GetChallengeChapter(mission.Id) + 1;
            if (type == challenge_complete)
                Require(goal == chapter, row, "lGoalCount must be the number of the chapter");
        }
    }
}
