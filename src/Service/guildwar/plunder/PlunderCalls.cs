using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>The way into a plunder and out of it: a place is granted, the start pays for it, and the result pays what was earned.</summary>
public static class PlunderCalls
{
    [SchemaStep("plunder.grants")]
    internal const string Tables = """
        CREATE TABLE plunder_grant (
            account INTEGER PRIMARY KEY REFERENCES account,
            world INTEGER NOT NULL,
            side INTEGER NOT NULL,
            attacks INTEGER NOT NULL,
            at TEXT NOT NULL,
            is_used INTEGER NOT NULL DEFAULT 0)
        """;

    [SchemaStep("plunder.paid", After = "plunder.grants")]
    internal const string PaidSide = "ALTER TABLE plunder_grant ADD COLUMN paid_side INTEGER";

    // The run itself knows by now whether its player has been seen.
    [SchemaStep("plunder.unpaid", After = "plunder.paid")]
    internal const string NoPaidSide = "ALTER TABLE plunder_grant DROP COLUMN paid_side";

    private const byte Refused = 1;
    private const int KeyShort = -102;
    private const int Halcons = 10;

    [Receives]
    internal static void Ask(Member sender, CS_PLUNDER_REQ request)
    {
        var answer = new CS_PLUNDER_ACK { btResult = Refused };
        if (request.iMapID == PlunderDays.StageOfToday(sender.Service) && Grant(sender.Service, sender.Account, request.iGuildNo))
        {
            (answer.btResult, answer.nGroup, answer.nMapID) = (0, PlunderRules.RoomOf(request.iGuildNo), request.iMapID);
            (answer.strIP, answer.nPort) = (LocalService.Host, sender.Service.RoomPort);
        }

        sender.Connection.Send(answer);
    }

    public static bool Grant(LocalService service, long account, int side)
    {
        if (PlunderDays.Running(service) == null || Guild.Of(service, account) is not { } guild)
            return false;

        var standings = Leagues.Standings(service.Db, guild.World);
        var own = standings.First(one => one.Guild == guild.Id);
        bool attacks = side != own.Side;
        var present = PlunderRules.Of(service, guild.World, side)?.Room.Party
            .Where(one => one.Team == (byte)(attacks ? KQ_TeamType.Red : KQ_TeamType.Blue)).Select(one => one.Id) ?? [];
        var coming = service.Db.Column<long>($"""
            SELECT account FROM plunder_grant
            WHERE (world, side, attacks) = ({guild.World}, {side}, {attacks}) AND at > {service.Now - Group.Absence}
            """);
        if (!standings.Exists(one => one.Side == side && one.League == own.League)
            || present.Union(coming).Count(other => other != account) >= KQ_Constant.m_iPlunderMaximum)
            return false;

        service.Db.Execute($"""
            INSERT INTO plunder_grant (account, world, side, attacks, at)
            VALUES ({account}, {guild.World}, {side}, {attacks}, {service.Now})
            ON CONFLICT DO UPDATE SET (world, side, attacks, at, is_used) = ({guild.World}, {side}, {attacks}, {service.Now}, 0)
            """);
        return true;
    }

    /// <summary>He has taken his place.</summary>
    public static void Withdraw(Database db, long account, int side) =>
        db.Execute($"DELETE FROM plunder_grant WHERE account = {account} AND side = {side} AND is_used");

    [Answers(KQ_API.kq_guild_plunder_start)]
    internal static Reply Start(WebCall call)
    {
        var (service, hero, attacks) = (call.Service, Hero.HeldBy(call), call.Byte("btAttack") != 0);
        int side = call.Db.Column<int>(
            $"UPDATE plunder_grant SET is_used = 1 WHERE account = {hero.Account} AND attacks = {attacks} AND NOT is_used RETURNING side")
            .FirstOrDefault();
        var (day, own) = (PlunderDays.Running(service), Leagues.StandingOf(Guild.Of(service, hero.Account)));
        var stage = StageRun.RowOf(PlunderDays.StageOfToday(service));
        Refusal.Unless(day != null, KQ_AccountCtrl.StageClosed);
        Refusal.Unless(side != 0 && own != null && stage != null && stage.a_iID == call.Int("iStageID"));

        // He may have changed his guild since the grant.
        Refusal.Unless(attacks == (side != own.Side) && Leagues.LeagueOfSide(side) == own.League);

        var (ledger, key) = (call.LedgerOf(hero.Account), new Price(KQ_ResourceType.Plunder_key, attacks ? 1 : 0, KeyShort));
        var begun = PlunderFighters.IsAwaited(service, hero.Account) && PlunderTerms.Of(service, hero.Account) is { } open
            && (open.Guild, open.Side) == (own.Guild, side) ? StageRun.Of(hero) : null;
        var run = begun ?? StageRun.Start(new(ledger, hero, stage), () => [key], () =>
        {
            int count = Halcons + Halcons * RunLimits.EventBonus(service, KQ_EventType.hottime_advancestone, call.Now) / 100;
            return new PlunderTerms(own.Guild, side, attacks, day.Start, Prize.DrawHalcon(), count);
        });
        if (begun == null)
            PlunderFighters.Enlist(service, hero.Account, own.Guild, run.IsRepeated ? 0 : 1);
        else
            PlunderFighters.KeepPlace(service, hero.Account);

        var terms = run.Promised<PlunderTerms>();
        return new Reply(new Row { ["PlunderRank"] = own.ShownRank, ["GuildPlunderPoint"] = own.Points })
            .Table(ledger.ChangedResources)
            .Table(new Row
            {
                ["GoodsType"] = KQ_ShopGoodsType.UpgradeStone_fire + (terms.Halcon - KQ_ResourceType.fire_halcon),
                ["Count"] = terms.Count,
            });
    }

    /// <summary>Its numbers are not read. Without a run it is no error: the window reports again after a retry that was refused.</summary>
    [Answers(KQ_API.kq_guild_plunder_result)]
    internal static Reply Finish(WebCall call)
    {
        var hero = Hero.HeldBy(call);
        var ledger = call.LedgerOf(hero.Account);
        if (StageRun.Of(hero) is { Stage.a_eType: KQ_StageType.plunder } run)
            run.End(ledger, result: null, pay: () => PlunderFighters.PayOwed(call.Service, hero.Account, ledger));
        return new Reply().Table(ledger.ChangedResources);
    }

    [Answers(KQ_API.kq_plunderpoint_exchange)]
    internal static Reply Exchange(WebCall call)
    {
        long account = Account.HeldBy(call).Serial;
        var (ledger, held) = (call.LedgerOf(account), PlunderFighters.PurseOf(call.Db, account));
        int price = Math.Max(1, WarValue(MysteryKeyExchangePointValue));
        int keys = Math.Max(1, WarValue(PlunderPointExchangeResultValue));
        int lots = (int)Math.Min(held / price, ledger.RoomFor(KQ_ResourceType.mysterybox_key) / keys);
        Refusal.Unless(lots > 0 && PlunderDays.Running(call.Service) == null);
        PlunderFighters.AddToPurse(call.Db, account, -lots * price);
        ledger.Pay(KQ_ResourceType.mysterybox_key, lots * keys);
        return new Reply().Table(new Row { ["PlunderPoint"] = held - lots * price }).Table(ledger.ChangedResources);
    }
}
