using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>
/// Answers the calls for a player's run in a plunder. First the player requests a place in the room of a side, then
/// starts the run, which costs attackers a key, and at the end receives what the run has earned.
/// </summary>
public static class PlunderCalls
{
    [Migration("plunder.grants")]
    internal const string Tables = """
        CREATE TABLE plunder_grant (
            account INTEGER PRIMARY KEY REFERENCES account,
            world INTEGER NOT NULL,
            side INTEGER NOT NULL,
            attacks INTEGER NOT NULL,
            at TEXT NOT NULL,
            is_used INTEGER NOT NULL DEFAULT 0)
        """;

    [Migration("plunder.paid", After = "plunder.grants")]
    internal const string PaidSide = "ALTER TABLE plunder_grant ADD COLUMN paid_side INTEGER";

    // The column is no longer needed: StageRun stores whether the player has seen a run that they have paid for.
    [Migration("plunder.unpaid", After = "plunder.paid")]
    internal const string NoPaidSide = "ALTER TABLE plunder_grant DROP COLUMN paid_side";

    // Results of CS_PLUNDER_REQ.
    private const byte Granted = 0;
    private const byte Refused = 1;

    private const int HalconsPerRun = 10;

    /// <summary>
    /// Answers a player who wants to attack or defend the core of a side in today's plunder. If there is a free place,
    /// the reply has the address of the side's room.
    /// </summary>
    [Receives]
    internal static void RequestPlace(RoomMember sender, CS_PLUNDER_REQ request)
    {
        // Despite its name, this member has the number of a side.
        int side = request.iGuildNo;
        bool isStageOfToday = request.iMapID == PlunderDays.StageOfToday(sender.Service);
        bool isGranted = isStageOfToday && TryGrantPlace(sender.Service, sender.Account, side);
        if (!isGranted)
        {
            sender.Connection.Send(new CS_PLUNDER_ACK { btResult = Refused });
            return;
        }

        sender.Connection.Send(
            new CS_PLUNDER_ACK
            {
                btResult = Granted,
                nGroup = PlunderRules.RoomIdOf(side),
                nMapID = request.iMapID,
                strIP = LocalService.Host,
                nPort = sender.Service.RoomPort,
            }
        );
    }

    /// <summary>
    /// Grants a player a place in the room of a side: as a defender if it is the player's own side, otherwise as an
    /// attacker. Returns false if no plunder is on, if the side is in another league, or if the team is full. A player
    /// has one place at a time, so a new one replaces the last.
    /// </summary>
    public static bool TryGrantPlace(LocalService service, long account, int side)
    {
        var guild = Guild.FindByMember(service, account);
        if (guild == null || PlunderDays.Running(service) == null)
            return false;

        var standings = Leagues.Standings(service.Db, guild.World);
        var own = standings.First(standing => standing.Guild == guild.Id);
        bool isInOwnLeague = standings.Exists(standing => standing.Side == side && standing.League == own.League);
        bool attacks = side != own.Side;
        if (!isInOwnLeague || !HasFreePlace(service, guild.World, side, attacks, account))
            return false;

        service.Db.Execute(
            $"""
            INSERT INTO plunder_grant (account, world, side, attacks, at)
            VALUES ({account}, {guild.World}, {side}, {attacks}, {service.Now})
            ON CONFLICT DO UPDATE SET (world, side, attacks, at, is_used) = ({guild.World}, {side}, {attacks}, {service.Now}, 0)
            """
        );
        return true;
    }

    /// <summary>
    /// Deletes the grant of a player who has entered the room. Otherwise it would keep the place for a few minutes,
    /// even if the player leaves.
    /// </summary>
    public static void RemoveUsedGrant(Database db, long account, int side) =>
        db.Execute($"DELETE FROM plunder_grant WHERE account = {account} AND side = {side} AND is_used");

    /// <summary>
    /// Starts the player's attack or defence in the plunder, the daily battle of the guilds. The player must have been
    /// granted a place before. Attackers pay a key, unless they come back to a run that they have paid for.
    /// </summary>
    [Answers(KQ_API.kq_guild_plunder_start)]
    internal static Reply Start(WebCall call)
    {
        var service = call.Service;
        var hero = Hero.GetForUpdate(call);
        var day = PlunderDays.Running(service);
        Refusal.ThrowUnless(day != null, KQ_AccountCtrl.StageClosed);
        var stage = StageRun.FindStageData(PlunderDays.StageOfToday(service));
        Refusal.ThrowUnless(stage != null && stage.a_iID == call.Int("iStageID"));

        bool attacks = call.Byte("btAttack") != 0;
        int side = TakeGrantedPlace(call.Db, hero.Account, attacks);
        var standing = GetStandingForRun(hero, side, attacks);

        var ledger = call.LedgerOf(hero.Account);
        var run = FindRunToResume(hero, standing.Guild, side)
            ?? PayAndStartRun(new RunRequest(ledger, hero, stage), DrawTerms(call, standing.Guild, side, attacks, day));

        var head = new ReplyRow { ["PlunderRank"] = standing.ShownRank, ["GuildPlunderPoint"] = standing.Points };
        return new Reply(head)
            .AddTable(ledger.ChangedResources)
            .AddTable(CreateRewardRow(run.ReadTerms<PlunderTerms>()));
    }

    /// <summary>Creates the row with the halcons that the run can earn: stones that upgrade gear.</summary>
    private static ReplyRow CreateRewardRow(PlunderTerms terms)
    {
        // Both lists have one kind for each element, in the same order, beginning with fire.
        int element = terms.Halcon - KQ_ResourceType.fire_halcon;
        var goods = KQ_ShopGoodsType.UpgradeStone_fire + element;
        return new ReplyRow { ["GoodsType"] = goods, ["Count"] = terms.HalconCount };
    }

    /// <summary>
    /// Ends the player's run and pays what it has earned. The points in the call are ignored, because the room has
    /// counted them itself. Without a run nothing happens: after a refused retry, the client reports the end of the
    /// last run again.
    /// </summary>
    [Answers(KQ_API.kq_guild_plunder_result)]
    internal static Reply Finish(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var ledger = call.LedgerOf(hero.Account);
        var run = StageRun.Find(hero);
        if (run != null && run.Stage.a_eType == KQ_StageType.plunder)
            run.End(ledger, result: null, pay: () => PlunderFighters.PayRun(ledger));
        return new Reply().AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Exchanges as many plunder points as possible for mystery box keys, as long as the player can hold more keys.
    /// This is refused while a plunder is on.
    /// </summary>
    [Answers(KQ_API.kq_plunderpoint_exchange)]
    internal static Reply ExchangePoints(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        var ledger = call.LedgerOf(account);
        int points = PlunderFighters.PlunderPointsOf(call.Db, account);
        int pointsPerExchange = Math.Max(1, WarValue(MysteryKeyExchangePointValue));
        int keysPerExchange = Math.Max(1, WarValue(PlunderPointExchangeResultValue));
        long freeKeySlots = ledger.RemainingCapacityOf(KQ_ResourceType.mysterybox_key);
        int exchanges = (int)Math.Min(points / pointsPerExchange, freeKeySlots / keysPerExchange);
        Refusal.ThrowUnless(exchanges > 0 && PlunderDays.Running(call.Service) == null);

        int price = exchanges * pointsPerExchange;
        PlunderFighters.AddPlunderPoints(call.Db, account, -price);
        ledger.Grant(KQ_ResourceType.mysterybox_key, exchanges * keysPerExchange);
        return new Reply()
            .AddTable(new ReplyRow { ["PlunderPoint"] = points - price })
            .AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Returns true if the attackers or defenders of a side have a free place for the player. Players who have been
    /// granted a place but have not arrived yet also take one, for a few minutes.
    /// </summary>
    private static bool HasFreePlace(LocalService service, int world, int side, bool attacks, long account)
    {
        var party = PlunderRules.Of(service, world, side)?.Room.Party ?? [];
        var present = party
            .Where(fighter => fighter.Team == PlunderRules.TeamFor(attacks))
            .Select(fighter => fighter.Id);
        var expected = service.Db.QueryColumn<long>(
            $"""
            SELECT account FROM plunder_grant
            WHERE (world, side, attacks) = ({world}, {side}, {attacks}) AND at > {service.Now - Room.ReconnectTime}
            """
        );
        return present.Union(expected).Count(other => other != account) < KQ_Constant.m_iPlunderMaximum;
    }

    /// <summary>
    /// Returns the standing of the player's guild. Refuses the call if the player may not attack or defend the side,
    /// for example because they have changed guilds since the place was granted.
    /// </summary>
    private static PlunderStanding GetStandingForRun(Hero hero, int side, bool attacks)
    {
        var own = Leagues.StandingOf(Guild.FindByMember(hero.Service, hero.Account));
        Refusal.ThrowUnless(own != null);

        bool isOwnSide = side == own.Side;
        Refusal.ThrowUnless(attacks != isOwnSide);
        Refusal.ThrowUnless(Leagues.LeagueOfSide(side) == own.League);
        return own;
    }

    /// <summary>
    /// Marks the place that was granted to a player as taken, and returns its side. Refuses the call if there is none.
    /// </summary>
    private static int TakeGrantedPlace(Database db, long account, bool attacks)
    {
        const int noGrant = 0;
        int side = db.QueryScalar<int>(
            $"UPDATE plunder_grant SET is_used = 1 WHERE account = {account} AND attacks = {attacks} AND NOT is_used RETURNING side"
        );
        Refusal.ThrowUnless(side != noGrant);
        return side;
    }

    /// <summary>
    /// Returns the run from which the player was disconnected, if it was for the same guild and side. It goes on
    /// without another key.
    /// </summary>
    private static StageRun? FindRunToResume(Hero hero, int guild, int side)
    {
        if (!PlunderFighters.CanResume(hero.Service, hero.Account))
            return null;

        var terms = PlunderTerms.Of(hero.Service, hero.Account);
        return terms != null && terms.GuildId == guild && terms.Side == side ? StageRun.Find(hero) : null;
    }

    private static StageRun PayAndStartRun(RunRequest request, PlunderTerms terms)
    {
        var (key, keyCount) = request.Stage.GetPrice();
        var price = new Price(key, terms.IsAttacker ? keyCount : 0, KQ_AccountCtrl.NotEnoughWarKeys);
        var run = StageRun.Start(request, [price], terms);
        PlunderFighters.Register(request.Hero.Service, request.Hero.Account, terms.GuildId);
        return run;
    }

    /// <summary>
    /// Creates the terms of a new run: for whom the player fights, and which reward the run can earn.
    /// </summary>
    private static PlunderTerms DrawTerms(WebCall call, int guild, int side, bool attacks, Occurrence day)
    {
        int bonusPercent = RunLimits.GetEventBonusPercent(call.Service, KQ_EventType.hottime_advancestone, call.Now);
        int halconCount = HalconsPerRun + HalconsPerRun * bonusPercent / 100;
        return new PlunderTerms(guild, side, attacks, day.Start, Prize.DrawHalcon(), halconCount);
    }
}
