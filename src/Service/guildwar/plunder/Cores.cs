using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>
/// The cores that the sides of a plunder attack and defend. A core earns points for as long as it stands, and its side
/// loses points when it is destroyed. Both also happen while nobody is in the side's room.
/// </summary>
public sealed class Cores
{
    // A core without a row has been standing since the plunder began. If "since" is in the future, the core is
    // destroyed until then.
    [Migration("plunder.cores", After = "guild.worlds")]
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

    // Values of the notice about a core.
    private const int Destroyed = 0;
    private const int Returned = 1;

    private static readonly TimeSpan RespawnTime = TimeSpan.FromSeconds(60);

    private ClockTimer? nextUpdate;

    /// <summary>The only object of this class on the service thread. It keeps the timer.</summary>
    private static Cores State => Client.State<Cores>();

    /// <summary>How long a core has to stand to earn points once.</summary>
    private static TimeSpan EarningPeriod => TimeSpan.FromSeconds(Math.Max(1, WarValue(GuildCoreAlivePointTime)));

    /// <summary>
    /// Returns how many seconds a side's core has been standing. Negative while the core is destroyed: the seconds
    /// until it returns. 0 outside the hours of the plunder.
    /// </summary>
    public static int SecondsStanding(LocalService service, int world, int side)
    {
        var day = PlunderDays.Running(service);
        if (day == null)
            return 0;

        var standingSince = service
            .Db.QueryColumn<DateTime>($"SELECT since FROM plunder_core WHERE (world, side) = ({world}, {side})")
            .FirstOrDefault(day.Start);
        return (int)(service.Now - standingSince).TotalSeconds;
    }

    /// <summary>
    /// Destroys the core of a side in the plunder, the daily battle of the guilds. A side is the guilds that defend a
    /// core together. The attackers' guilds win points, and those of the side lose some. The core returns after a
    /// minute.
    /// </summary>
    /// <param name="attackerGuilds">
    /// The guild of each attacker who is still alive. A guild gets its reward once for each.
    /// </param>
    public static void Destroy(LocalService service, int world, int side, IEnumerable<int> attackerGuilds)
    {
        RewardAttackers(service.Db, side, attackerGuilds);

        int loss = WarValue(DestroyGuildCoreMinusPoint);
        service.Db.Execute(
            $"""
            UPDATE guild SET plunder_points = max(0, plunder_points - {loss}), cores_lost = cores_lost + 1
            WHERE world = {world} AND side = {side}
            """
        );

        // The column "since" says when the core began to stand. With a time in the future, the core is destroyed until
        // then.
        var returnTime = service.Now + RespawnTime;
        service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO plunder_core (world, side, since, periods_paid, is_back)
            VALUES ({world}, {side}, {returnTime}, 0, 0)
            """
        );
        AnnounceChange(service, world, side, Destroyed);
    }

    /// <summary>Gives guilds the points for the core of a side that they have destroyed.</summary>
    private static void RewardAttackers(Database db, int side, IEnumerable<int> attackerGuilds)
    {
        foreach (var (guild, attackers) in attackerGuilds.CountBy(guild => guild))
        {
            int gain = attackers * WarValue(ObjectDestroyPoint);
            db.Execute(
                $"UPDATE guild SET plunder_points = plunder_points + {gain}, cores_taken = cores_taken + 1 WHERE id = {guild}"
            );
            db.Execute($"INSERT INTO plunder_feat (guild, against, points) VALUES ({guild}, {side}, {gain})");
        }
    }

    /// <summary>
    /// Updates the cores that guilds defend in the plunder, their daily battle. Announces those that stand again since
    /// the last update, and gives each side the points that its core has earned by standing.
    /// </summary>
    public static void Update(LocalService service, Occurrence day)
    {
        var db = service.Db;

        // After the end of the plunder, cores earn nothing more.
        var now = service.Now < day.End ? service.Now : day.End;

        // Add a row for each core that has none yet. It has been standing since the plunder began.
        db.Execute(
            $"""
            INSERT OR IGNORE INTO plunder_core (world, side, since, is_back)
            SELECT DISTINCT world, side, {day.Start}, 1 FROM guild
            """
        );

        // A core stands again as soon as the time of its return has come.
        foreach (var core in LoadAll(db))
        {
            if (!core.IsDestroyedAt(now))
                UpdateStandingCore(service, core, now);
        }
    }

    /// <summary>
    /// Updates a core that stands in the plunder, the daily battle of the guilds. Announces it if it has just returned,
    /// and gives its side points for each period that it has stood since the last update.
    /// </summary>
    private static void UpdateStandingCore(LocalService service, Core core, DateTime now)
    {
        // The periods count from the core's last return. Its destruction has set PaidPeriods back to 0.
        int periods = (int)((now - core.Since) / EarningPeriod);
        int newPeriods = periods - core.PaidPeriods;
        bool returnsNow = !core.IsBack;
        if (newPeriods <= 0 && !returnsNow)
            return;

        service.Db.Execute(
            $"UPDATE plunder_core SET periods_paid = {periods}, is_back = 1 WHERE (world, side) = ({core.World}, {core.Side})"
        );
        if (returnsNow)
            AnnounceChange(service, core.World, core.Side, Returned);

        int gain = newPeriods * WarValue(GuildCoreAlivePoint);
        if (gain > 0)
            AddPoints(service, core, gain);
    }

    /// <summary>
    /// Updates the cores now, and then again whenever one of them returns or earns points, until the plunder ends.
    /// Cores are what the sides of a plunder attack and defend.
    /// </summary>
    public static void KeepUpdating(LocalService service)
    {
        // After the end of the plunder, no new timer is started.
        var day = PlunderDays.Running(service);
        if (day == null)
            return;

        Update(service, day);

        // service.Now is rounded down, so with it, the delay would be up to a second too long.
        var delay = FindNextChange(service, day) - service.Clock.ExactNow;
        var newTimer = service.Clock.After(delay, () => KeepUpdating(service));

        // The clock starts a timer only when the transaction is committed. So replace the old timer only then, too.
        // Otherwise no timer would be left after a rollback.
        service.Db.AfterCommit(() =>
        {
            State.nextUpdate?.Cancel();
            State.nextUpdate = newTimer;
        });
    }

    /// <summary>Returns when the next core will return or earn points.</summary>
    private static DateTime FindNextChange(LocalService service, Occurrence day)
    {
        var nextChanges = LoadAll(service.Db).Select(core => core.NextChange);

        // A guild that is founded during the plunder may bring a new side, whose core counts as standing since the
        // beginning.
        int periodsSinceStart = (int)((service.Now - day.Start) / EarningPeriod);
        var nextChangeOfNewCore = day.Start + EarningPeriod * (periodsSinceStart + 1);
        return nextChanges.Append(nextChangeOfNewCore).Min();
    }

    /// <summary>
    /// Gives the guilds of a side the points that their core has earned, and tells their members the new sum.
    /// </summary>
    private static void AddPoints(LocalService service, Core core, int gain)
    {
        service.Db.Execute(
            $"UPDATE guild SET plunder_points = plunder_points + {gain} WHERE world = {core.World} AND side = {core.Side}"
        );
        SendToGuilds(
            service,
            core.World,
            guild => guild.Side == core.Side,
            guild => new CS_GUILD_ACK
            {
                btAction = (byte)KQ_GuildCSAction.CoreAlive,

                // For this action, the client reads the rank and the points of the guild from these fields.
                lTarget = guild.LeagueRank,
                strName = FieldText.Format(guild.Points),
            }
        );
    }

    /// <summary>
    /// Tells all guilds that could attack a side that its core was destroyed or has returned. These are the guilds of
    /// the same league.
    /// </summary>
    /// <param name="change"><see cref="Destroyed"/> or <see cref="Returned"/>.</param>
    private static void AnnounceChange(LocalService service, int world, int side, int change)
    {
        // Tells the players in the side's room, and lets the core return there.
        PlunderRules.Of(service, world, side)?.OnCoreChanged();
        SendToGuilds(
            service,
            world,
            guild => guild.League == Leagues.LeagueOfSide(side),
            _ => new CS_GUILD_ACK
            {
                btAction = (byte)KQ_GuildCSAction.CoreGen,
                lTarget = side,
                iValue = change,
                strName = NameOfSide(service, world, side),
                iSecond = SecondsStanding(service, world, side),
            }
        );
    }

    /// <summary>
    /// Returns the name of the master guild that is a side of its own. Such a side has the guild's id as its number.
    /// All other sides have numbers that no guild has, and an empty name.
    /// </summary>
    private static string NameOfSide(LocalService service, int world, int side) =>
        Guild.Find(service, world, side)?.Name ?? "";

    /// <summary>Sends a message to the chats of some guilds.</summary>
    private static void SendToGuilds(
        LocalService service,
        int world,
        Predicate<PlunderStanding> isReceiver,
        Func<PlunderStanding, CS_MESSAGE> createMessage
    )
    {
        var chats = PlunderDays.GuildChatsOf(service, world);
        if (chats.Count == 0)
            return;

        foreach (var guild in Leagues.Standings(service.Db, world))
        {
            if (isReceiver(guild) && chats.TryGetValue(guild.Guild, out var chat))
                chat.Send(createMessage(guild));
        }
    }

    private static List<Core> LoadAll(Database db) =>
        db.Query($"SELECT * FROM plunder_core", row => new Core(
            row.Int("world"),
            row.Int("side"),
            row.Date("since"),
            row.Int("periods_paid"),
            row.Flag("is_back")
        ));

    /// <param name="Since">When the core began to stand, or when it will return.</param>
    /// <param name="PaidPeriods">The earning periods since then for which the side has been given points.</param>
    /// <param name="IsBack">False from the core's destruction until the update that brings it back.</param>
    private sealed record Core(int World, int Side, DateTime Since, int PaidPeriods, bool IsBack)
    {
        /// <summary>When the core next returns or earns points.</summary>
        public DateTime NextChange => IsBack ? Since + EarningPeriod * (PaidPeriods + 1) : Since;

        /// <summary>While a core is destroyed, <see cref="Since"/> is the time of its return.</summary>
        public bool IsDestroyedAt(DateTime time) => Since > time;
    }
}
