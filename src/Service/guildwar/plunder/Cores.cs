using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>The sides' cores: since when each stands, what that earns, and what its fall costs. They need no open room.</summary>
public sealed class Cores
{
    // A core without a row has stood since the opening. One whose time lies ahead is down until then.
    [SchemaStep("plunder.cores", After = "guild.worlds")]
    internal const string Tables = """
        CREATE TABLE plunder_core (
            world INTEGER NOT NULL,
            side INTEGER NOT NULL,
            since TEXT NOT NULL,
            periods_paid INTEGER NOT NULL DEFAULT 0,
            is_back INTEGER NOT NULL DEFAULT 1,
            PRIMARY KEY (world, side));
        CREATE TABLE plunder_feat (
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            against INTEGER NOT NULL,
            points INTEGER NOT NULL)
        """;

    private const int Lost = 0;
    private const int Back = 1;

    private static readonly TimeSpan Downtime = TimeSpan.FromSeconds(60);

    private ClockTimer? nextLook;

    private static TimeSpan Period => TimeSpan.FromSeconds(Math.Max(1, WarValue(GuildCoreAlivePointTime)));

    /// <summary>How long it has stood; below 0, how long until it is back.</summary>
    public static int Seconds(LocalService service, int world, int side) => PlunderDays.Running(service) is not { } day ? 0
        : (int)(service.Now - service.Db.Column<DateTime>($"SELECT since FROM plunder_core WHERE (world, side) = ({world}, {side})")
            .FirstOrDefault(day.Start)).TotalSeconds;

    /// <param name="victors">The guild of each attacker who has lived to see it.</param>
    public static void Fall(LocalService service, int world, int side, IEnumerable<int> victors)
    {
        var db = service.Db;
        foreach (var (guild, count) in victors.CountBy(guild => guild))
        {
            int gain = count * WarValue(ObjectDestroyPoint);
            db.Execute($"UPDATE guild SET plunder_points = plunder_points + {gain}, cores_taken = cores_taken + 1 WHERE id = {guild}");
            db.Execute($"INSERT INTO plunder_feat (guild, against, points) VALUES ({guild}, {side}, {gain})");
        }

        db.Execute($"""
            UPDATE guild SET plunder_points = max(0, plunder_points - {WarValue(DestroyGuildCoreMinusPoint)}),
                cores_lost = cores_lost + 1
            WHERE world = {world} AND side = {side}
            """);
        db.Execute(
            $"""
            INSERT OR REPLACE INTO plunder_core (world, side, since, periods_paid, is_back)
            VALUES ({world}, {side}, {service.Now + Downtime}, 0, 0)
            """);
        Announce(service, world, side, Lost);
    }

    /// <summary>Brings back the cores whose time has come, and pays for every period that they have stood until now.</summary>
    public static void CatchUp(LocalService service, Occurrence day)
    {
        var (db, now) = (service.Db, service.Now < day.End ? service.Now : day.End);
        db.Execute($"INSERT OR IGNORE INTO plunder_core (world, side, since) SELECT DISTINCT world, side, {day.Start} FROM guild");
        foreach (var core in All(db).Where(core => core.Since <= now))
        {
            int periods = (int)((now - core.Since) / Period), gain = (periods - core.Paid) * WarValue(GuildCoreAlivePoint);
            if (core.IsBack && periods <= core.Paid)
                continue;

            db.Execute($"UPDATE plunder_core SET periods_paid = {periods}, is_back = 1 WHERE (world, side) = ({core.World}, {core.Side})");
            if (!core.IsBack)
                Announce(service, core.World, core.Side, Back);
            if (gain <= 0)
                continue;

            db.Execute($"UPDATE guild SET plunder_points = plunder_points + {gain} WHERE world = {core.World} AND side = {core.Side}");
            Tell(service, core.World, guild => guild.Side != core.Side ? null : new CS_GUILD_ACK
            {
                btAction = (byte)KQ_GuildCSAction.CoreAlive, lTarget = guild.LeagueRank, strName = FieldText.Of(guild.Points),
            });
        }
    }

    /// <summary>Catches up, and does so again whenever a core is next due.</summary>
    public static void Watch(LocalService service)
    {
        if (PlunderDays.Running(service) is not { } day)
            return;

        CatchUp(service, day);
        var due = All(service.Db).Select(core => core.IsBack ? core.Since + Period * (core.Paid + 1) : core.Since)
            .Append(day.Start + Period * ((int)((service.Now - day.Start) / Period) + 1)).Min();
        var (own, look) = (Client.State<Cores>(), service.Clock.After(due - service.Clock.Exact, () => Watch(service)));
        service.Db.AfterCommit(() =>
        {
            own.nextLook?.Cancel();
            own.nextLook = look;
        });
    }

    /// <summary>Tells each guild in its chat. What is made up for after a jump of the clock is no news.</summary>
    public static void Tell(LocalService service, int world, Func<Plunderer, CS_MESSAGE?> word)
    {
        if (service.Clock.Exact - service.Now >= Downtime || PlunderDays.ChatsOf(service, world) is not { Count: > 0 } chats)
            return;

        foreach (var guild in Leagues.Standings(service.Db, world))
        {
            if (chats.TryGetValue(guild.Guild, out var chat) && word(guild) is { } message)
                chat.Send(message);
        }
    }

    private static void Announce(LocalService service, int world, int side, int what)
    {
        PlunderRules.Of(service, world, side)?.CoreChanged();
        Tell(service, world, guild => guild.League != Leagues.LeagueOfSide(side) ? null : new CS_GUILD_ACK
        {
            btAction = (byte)KQ_GuildCSAction.CoreGen,
            lTarget = side,
            iValue = what,
            strName = Guild.Find(service, world, side)?.Name ?? "",
            iSecond = Seconds(service, world, side),
        });
    }

    private static List<(int World, int Side, DateTime Since, int Paid, bool IsBack)> All(Database db) => db.Query(
        $"SELECT * FROM plunder_core",
        row => (row.Int("world"), row.Int("side"), row.Date("since"), row.Int("periods_paid"), row.Flag("is_back")));
}
