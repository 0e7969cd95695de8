using static Orvane.Game.KQ_MissionRewardType;
using static Orvane.Game.KQ_MissionType;

namespace Orvane.Service;

/// <summary>Pays the rewards of missions, and begins or advances the missions that follow.</summary>
internal static class MissionRewards
{
    private const string MailHeading = "text_key_mail_mission";

    /// <summary>
    /// Pays the reward of a complete mission. For some rewards, the player chooses the element. The reply has all
    /// missions that this changes, such as the next one of a series.
    /// </summary>
    [Answers(KQ_API.kq_mission_getreward)]
    public static Reply Claim(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var missions = Missions.LoadKnown(call.Db, hero.Account);
        byte chosenElement = call.Byte("btElementIndex");
        var mission = GetClaimable(hero, missions, guid: call.Long("lSerialNo"), chosenElement);
        var data = mission.Data!;

        var ledger = call.LedgerOf(hero.Account);
        int amount = data.GetRewardValue(Missions.StageOf(mission));
        var drawnResources = Pay(hero, ledger, data, amount, chosenElement);

        // An exploration, the mission to win a stage several times, begins again with a new goal. The service counts
        // the won runs itself, and subtracts those that have been paid. The rest count towards the new goal.
        bool isExploration = data.a_eMissionType == advloop;
        int paidRuns = data.a_iGoal;
        if (isExploration)
            Missions.AddExplorationRuns(call.Db, hero.Account, mission.Guid, -paidRuns);

        var changedMissions = GetChangedMissions(hero, mission with { Rewarded = true }, missions);
        foreach (var changedMission in changedMissions)
            Missions.Store(call.Db, hero.Account, changedMission);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(changedMissions.ConvertAll(changedMission => changedMission.ToRow()))
            .AddTable(ledger.GrantedItems)
            .AddTable(drawnResources);
    }

    /// <summary>
    /// Sends the reward of a mission that the player has completed but not claimed before its period ended.
    /// </summary>
    internal static void SendByMail(Ledger ledger, KQ_MissionData data)
    {
        int itemCount = data.a_eRewardType == item ? data.a_iRewardValue : 1;
        var mail = IsRowOfShop(data.a_eRewardType)
            ? new Mail(MailHeading, Count: itemCount) { ShopId = data.a_iRewardGroupID }
            : new Mail(MailHeading, ResourceOf(data), data.a_iRewardValue);
        ledger.SendMailAndNotify(mail);
    }

    /// <summary>
    /// True if the player has claimed the mission before this one, and the mission is for this hero and the hero's
    /// level.
    /// </summary>
    private static bool CanClaim(Hero hero, KQ_MissionData data, List<StoredMission> missions)
    {
        bool isEarlierClaimed =
            data.a_iLinkMission <= 0
            || missions.Exists(mission => mission.Id == data.a_iLinkMission && mission.Rewarded);
        int requiredLevel = data.GetCondition(KQ_MissionConditionType.char_levelup)?.a_iGoalCount ?? 0;
        return isEarlierClaimed && data.IsForSlot(hero.Slot) && hero.Level >= requiredLevel;
    }

    /// <summary>True if the reward is a row of the shop, which is drawn or chosen, and not a fixed resource.</summary>
    private static bool IsRowOfShop(KQ_MissionRewardType type) => type is item or halcon_random or UpgradeStone_bundle;

    private static KQ_ResourceType ResourceOf(KQ_MissionData data)
    {
        var firstResource = IconKinds.ResourceOfReward[data.a_eRewardType];

        // Halcons follow each other in the order of their elements.
        return data.a_eRewardType == halcon ? firstResource + data.a_iRewardGroupID : firstResource;
    }

    /// <summary>Returns a complete mission, and refuses the call if the player cannot claim its reward now.</summary>
    private static StoredMission GetClaimable(Hero hero, List<StoredMission> missions, long guid, byte chosenElement)
    {
        var mission = missions.Find(mission => mission.Guid == guid && mission is { Complete: true, Rewarded: false })
            ?? throw new Refusal();
        Refusal.ThrowUnless(CanClaim(hero, mission.Data!, missions));

        // Some rewards are stones, and the player chooses their element.
        bool hasChoice = mission.Data!.a_eRewardType == UpgradeStone_bundle;
        Refusal.ThrowUnless(hasChoice || chosenElement == KQ_MissionData.NoElement);
        return mission;
    }

    /// <summary>
    /// Pays the reward of a mission, either a resource or goods of the shop. Returns the resources that were drawn at
    /// random, as rows for the reply.
    /// </summary>
    private static List<ReplyRow> Pay(Hero hero, Ledger ledger, KQ_MissionData data, int amount, int chosenElement)
    {
        if (IsRowOfShop(data.a_eRewardType))
            return PayGoods(hero, ledger, data, amount, chosenElement);

        ledger.Grant(ResourceOf(data), amount);
        return [];
    }

    /// <summary>
    /// Pays a reward that is a row of the shop. Returns the resources that were drawn at random, as rows for the reply.
    /// </summary>
    private static List<ReplyRow> PayGoods(Hero hero, Ledger ledger, KQ_MissionData data, int amount, int chosenElement)
    {
        var row = GetChosenRow(hero.Service, data.a_iRewardGroupID, chosenElement);

        // A reward of three items delivers the row three times. For other goods, the row itself says how many they are.
        int times = data.a_eRewardType == item ? amount : 1;
        var drawnPrizes = Catalogue.Deliver(ledger, hero, row, times);

        // Items have a table of their own in the reply.
        var drawnResources = drawnPrizes.FindAll(drawn => drawn.Item == null);
        return drawnResources.ConvertAll(drawn => new ReplyRow
        {
            ["Type"] = drawn.Prize.Resource,
            ["Value"] = drawn.Count,
        });
    }

    /// <summary>
    /// Returns a row of the shop. If it is a bundle, from which the player has chosen an element, returns the row of
    /// that element. These rows have the ids after the bundle's own.
    /// </summary>
    private static ShopRow GetChosenRow(LocalService service, int shopId, int chosenElement) =>
        Catalogue.FindChosen(service, shopId, choice: shopId + chosenElement) ?? throw new Refusal();

    /// <summary>
    /// Returns the mission whose reward has just been paid, together with all other missions that this changes.
    /// </summary>
    private static List<StoredMission> GetChangedMissions(
        Hero hero,
        StoredMission paidMission,
        List<StoredMission> missions
    )
    {
        var data = paidMission.Data!;

        // Some challenges exist once for each hero. They form a group, which the next challenge names as one.
        bool isOfGroup = data is { a_eMissionType: challenge, a_iStageID: > 0 };
        int groupId = isOfGroup ? data.a_iStageID : paidMission.Id;
        var nextMission = missions.Find(mission => mission.Data!.a_iLinkMission == groupId);
        switch (data.a_eMissionType)
        {
            case advloop:
                return [DrawNextExploration(paidMission)];

            case loop when nextMission != null:
                return [paidMission, nextMission.RaiseProgressTo(GetProgressForNext(hero, paidMission))];

            case daily:
                return
                [
                    paidMission,
                    .. CountClaim(missions, paidMission, KQ_MissionConditionType.dailymission_complete),
                ];

            case weekly:
                return
                [
                    paidMission,
                    .. CountClaim(missions, paidMission, KQ_MissionConditionType.weeklymission_complete),
                ];

            case attend
            or newbie_attend:
                // The next day of the calendar can be claimed when today has ended.
                long today = hero.Service.Now.Date.Ticks;
                return nextMission == null
                    ? [paidMission with { Created = today }]
                    : [paidMission, nextMission with { Created = today }];

            case challenge
                when nextMission != null && KQ_MissionMGR.GetChallengeIndex(nextMission.Id) == KQ_MissionMGR.PrizeIndex:
                // The next challenge only rewards the whole chapter, so it is complete at once.
                return [paidMission, Complete(nextMission)];

            case challenge when isOfGroup:
                // The heroes share one reward, so the same challenge of the other heroes ends too.
                return missions
                    .FindAll(mission => mission.Data!.a_eMissionType == challenge && mission.Data.a_iStageID == groupId)
                    .ConvertAll(mission => Complete(mission) with { Rewarded = true });

            default:
                return [paidMission];
        }
    }

    /// <summary>
    /// Draws the next goal of an exploration, the mission to win a stage several times, after its reward has been paid.
    /// Runs beyond the last goal count towards the next one.
    /// </summary>
    private static StoredMission DrawNextExploration(StoredMission paidMission)
    {
        var paidData = paidMission.Data!;

        // If the table has no goal to draw, the same one begins again.
        var nextData = KQ_MissionMGR.DrawExploration() ?? paidData;
        int remainingRuns = Math.Max(0, paidMission.Progress - paidData.a_iGoal);
        return paidMission with
        {
            Id = nextData.a_iID,
            Rewarded = false,
            Progress = remainingRuns,
            Complete = remainingRuns >= nextData.a_iGoal,
        };
    }

    /// <summary>
    /// Returns the progress with which the next achievement begins. Achievements for winning streaks count all wins of
    /// repeated streaks, so the next one begins with the longest real streak instead.
    /// </summary>
    private static int GetProgressForNext(Hero hero, StoredMission paidMission)
    {
        bool countsStreak = paidMission.Data!.GetCondition(KQ_MissionConditionType.arena_winstreak) != null;
        return countsStreak
            ? Math.Min(paidMission.Progress, ArenaStandings.GetLongestStreak(hero))
            : paidMission.Progress;
    }

    /// <summary>
    /// Returns the missions that count how many others the player has claimed, with their new progress.
    /// </summary>
    private static IEnumerable<StoredMission> CountClaim(
        List<StoredMission> missions,
        StoredMission paidMission,
        KQ_MissionConditionType condition
    ) => Missions.GetChangedByProgress(missions, condition).Where(mission => mission.Guid != paidMission.Guid);

    private static StoredMission Complete(StoredMission mission) =>
        mission with
        {
            Complete = true,
            Progress = mission.Data!.a_iGoal,
        };
}
