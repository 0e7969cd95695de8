using Orvane.Game;
using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Content;

/// <summary>A mission must be one that play can finish, and stand where the game looks for it by its id.</summary>
internal sealed class MissionRule : TableRule
{
    private static readonly KQ_MissionConditionType[] NeverReported =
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

    // These are reported only while a challenge waits for them.
    private static readonly KQ_MissionConditionType[] ForChallenges =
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

    private static readonly KQ_MissionConditionType[] Filters =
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
        var conditions = Tables[KQ_ChartType.MissionCondition].ToLookup(row => row.Int("iMissionID"));
        foreach (var mission in Tables[KQ_ChartType.Mission])
        {
            CheckPlace(mission);
            if (TypeOf(mission) is not (attend or newbie_attend))
                CheckConditions(mission, [.. conditions[mission.Id]]);
        }

        foreach (var set in Tables[KQ_ChartType.Mission].GroupBy(TypeOf).Where(set => set.Key <= monthly))
        {
            Require(
                set.Count(row => row.Number("fRate") >= 1 && row.Int("iStageID") == 0)
                    >= KQ_MissionMGR.m_iMAX_MISSION - 1,
                set.First(),
                "A new player's set needs four rows with a weight and without a gate"
            );
            var pool = set.Where(row => row.Int("btStageType", byte.MaxValue) == 0).Select(row => row.Id).ToList();
            Require(
                set.Key != daily || pool is [107, 108, 109, 110, _, ..],
                set.First(),
                "The adventure pool begins with 107 to 110, which the world map points out, and ends with a row that "
                    + "is never drawn"
            );
        }
    }

    private static KQ_MissionType TypeOf(TableRow mission) => (KQ_MissionType)mission.Int("btType");

    private void CheckPlace(TableRow mission)
    {
        var (id, link) = (mission.Id, mission.Int("iLinkMission"));
        int place = KQ_MissionMGR.GetChallengeIndex(id),
            first = id - (id - 1) % 100;
        Require(
            TypeOf(mission) switch
            {
                loop => id is >= 1001 and <= 9999,
                challenge => id is > 20000 and <= 20900
                    && place <= KQ_MissionMGR.PrizeIndex
                    && mission.Int("iStageID") == (place == 5 ? first + place : 0)
                    && link
                        == (
                            place > 0 ? first + place - 1
                            : id == KQ_MissionMGR.m_iSTART_CHALLENGE_MISSION_ID ? 0
                            : first - 93
                        ),
                attend => id is >= 50001 and <= 50028 && link == (id == first ? 0 : id - 1),
                newbie_attend => id is >= 60001 and <= 60007 && link == (id == first ? 0 : id - 1),
                _ => link == 0,
            },
            mission,
            "The id, the link or the group is not that of its place in its list"
        );
    }

    private void CheckConditions(TableRow mission, List<TableRow> conditions)
    {
        Require(
            conditions.Count(row => row.Int("btProgress") != 0) == 1,
            mission,
            "Exactly one of its conditions must have btProgress"
        );
        foreach (var row in conditions)
        {
            var type = (KQ_MissionConditionType)row.Int("btConditionType");
            Require(
                !NeverReported.Contains(type) && (TypeOf(mission) == challenge || !ForChallenges.Contains(type)),
                row,
                $"Nothing reports {type} to such a mission"
            );
            Require(
                Filters.Contains(type) == (row.Int("btProgress") == 0) && row.Int("lGoalCount") > 0,
                row,
                "What counts needs btProgress and a filter must lack it; both need a goal"
            );
            Require(
                type != challenge_complete
                    || row.Int("lGoalCount") == KQ_MissionMGR.GetChallengeChapter(mission.Id) + 1,
                row,
                "A chapter's prize has the chapter's number as its goal"
            );
        }
    }
}
