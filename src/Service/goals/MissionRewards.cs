using static Orvane.Game.KQ_MissionRewardType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Service;

/// <summary>Pays a mission, and moves on whatever waited for it.</summary>
internal static class MissionRewards
{
    private const string Heading = "text_key_mail_mission";

    [Answers(KQ_API.kq_mission_getreward)]
    public static Reply Claim(WebCall call)
    {
        var (hero, guid, element) = (Hero.GetForUpdate(call), call.Long("lSerialNo"), call.Byte("btElementIndex"));
        var held = Missions.Read(call.Db, hero.Account).FindAll(one => one.Data != null);
        var mission = held.Find(one => one.Guid == guid && one is { Complete: true, Rewarded: false })
            ?? throw new Refusal();
        var data = mission.Data!;
        Refusal.ThrowUnless(
            data.a_iLinkMission <= 0 || held.Exists(one => one.Id == data.a_iLinkMission && one.Rewarded)
        );
        Refusal.ThrowUnless(
            data.IsForSlot(hero.Slot)
                && !(data.GetCondition(KQ_MissionConditionType.char_levelup)?.a_iGoalCount > hero.Level)
        );
        Refusal.ThrowUnless(data.a_eRewardType == UpgradeStone_bundle || element == KQ_MissionData.NoElement);

        var ledger = call.LedgerOf(hero.Account);
        var drawn = Pay(hero, ledger, data, data.GetRewardValue(Missions.StageOf(mission)), element);
        if (data.a_eMissionType == advloop)
            Missions.CountExplored(call.Db, hero.Account, guid, -data.a_iGoal);
        var paid = mission with { Rewarded = true };
        var changed = RewardProgress(hero, paid, held).ToList();
        changed.ForEach(one => Missions.Store(call.Db, hero.Account, one));
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(changed.ConvertAll(one => one.ToRow()))
            .AddTable(ledger.GrantedItems)
            .AddTable(drawn);
    }

    /// <summary>For a mission whose time is up, and which was finished but never claimed.</summary>
    internal static void Post(Ledger ledger, KQ_MissionData data) =>
        ledger.SendAndNotify(
            data.a_eRewardType is item or halcon_random or UpgradeStone_bundle
                ? new Mail(Heading, Count: data.a_eRewardType == item ? data.a_iRewardValue : 1)
                {
                    ShopId = data.a_iRewardGroupID,
                }
                : new Mail(Heading, ResourceOf(data), data.a_iRewardValue)
        );

    private static KQ_ResourceType ResourceOf(KQ_MissionData data) =>
        IconKinds.ResourceOfReward[data.a_eRewardType] + (data.a_eRewardType == halcon ? data.a_iRewardGroupID : 0);

    /// <summary>Gives the row of what was drawn by chance, if anything was.</summary>
    private static List<ReplyRow> Pay(Hero hero, Ledger ledger, KQ_MissionData data, int amount, int element)
    {
        int group = data.a_iRewardGroupID;
        if (data.a_eRewardType is item or halcon_random or UpgradeStone_bundle)
        {
            var row = Catalogue.FindChosen(hero.Service, group, group + element) ?? throw new Refusal();
            var drawn = Catalogue
                .Deliver(ledger, hero, row, data.a_eRewardType == item ? amount : 1)
                .FindAll(one => one.Item == null);
            return drawn.ConvertAll(one => new ReplyRow { ["Type"] = one.Prize.Resource, ["Value"] = one.Count });
        }

        ledger.Pay(ResourceOf(data), amount);
        return [];
    }

    /// <summary>The paid mission, with those that it moves on.</summary>
    private static IEnumerable<StoredMission> RewardProgress(Hero hero, StoredMission paid, List<StoredMission> held)
    {
        var data = paid.Data!;
        int group = data is { a_eMissionType: challenge, a_iStageID: > 0 } ? data.a_iStageID : paid.Id;
        var next = held.Find(one => one.Data!.a_iLinkMission == group);
        switch (data.a_eMissionType)
        {
            case advloop:
                // The clears left over count towards the next goal.
                var drawn = KQ_MissionMGR.DrawExploration() ?? data;
                int left = Math.Max(0, paid.Progress - data.a_iGoal);
                return
                [
                    paid with
                    {
                        Id = drawn.a_iID,
                        Rewarded = false,
                        Progress = left,
                        Complete = left >= drawn.a_iGoal,
                    },
                ];
            case loop when next != null:
                // The chain goes on from the total. Streaks that are won again count on past a goal, and no such total
                // is a streak.
                bool isOfStreaks = data.GetCondition(KQ_MissionConditionType.arena_winstreak) != null;
                return
                [
                    paid,
                    next.Reach(
                        isOfStreaks ? Math.Min(paid.Progress, ArenaStandings.LongestStreak(hero)) : paid.Progress
                    ),
                ];
            case daily:
                return [paid, .. Counted(KQ_MissionConditionType.dailymission_complete)];
            case weekly:
                return [paid, .. Counted(KQ_MissionConditionType.weeklymission_complete)];
            case attend or newbie_attend:
                long today = hero.Service.Now.Date.Ticks;
                return next == null ? [paid with { Created = today }] : [paid, next with { Created = today }];
            case challenge when next != null && KQ_MissionMGR.GetChallengeIndex(next.Id) == KQ_MissionMGR.PrizeIndex:
                return [paid, Reached(next)];
            case challenge when data.a_iStageID > 0:
                return held.Where(one => one.Data is { a_eMissionType: challenge } other && other.a_iStageID == group)
                    .Select(one => Reached(one) with { Rewarded = true });
            default:
                return [paid];
        }

        static StoredMission Reached(StoredMission one) => one with { Complete = true, Progress = one.Data!.a_iGoal };

        IEnumerable<StoredMission> Counted(KQ_MissionConditionType deed) =>
            Missions.Counting(held, deed).Where(one => one.Guid != paid.Guid);
    }
}
