namespace Orvane.Service;

/// <summary>
/// Marks <c>static void Step(LocalService service, int world)</c> as something that is done once to the residents of
/// each world, also in a database that exists already. Its name is kept, like that of a schema step.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ResidentMigrationAttribute(string name) : Attribute
{
    public string Name => name;

    /// <summary>The step whose work this one needs.</summary>
    public string After { get; set; } = Residents.FirstStep;
}

[ServiceTable("resident")]
public sealed record ResidentRow(int Id, string Name, int Level, byte Slot);

/// <summary>
/// The other players of a world. They are accounts like any, but for a kind of login that no request can name.
/// </summary>
public static class Residents
{
    public const string FirstStep = "residents";
    public const KQ_AccountType LoginType = KQ_AccountType.count;

    [Migration("residents")]
    internal const string Tables = """
        CREATE TABLE resident (account INTEGER PRIMARY KEY REFERENCES account, hours_away INTEGER);
        CREATE TABLE resident_step (world INTEGER NOT NULL, name TEXT NOT NULL, PRIMARY KEY (world, name))
        """;

    private const int MostHoursAway = 46;

    /// <summary>Their heroes, in the order of the resident table: the strongest first.</summary>
    public static List<Hero> Of(LocalService service, int world) =>
        service
            .Db.QueryColumn<long>(
                $"SELECT serial FROM account JOIN resident ON account = serial WHERE world = {world} ORDER BY serial"
            )
            .ConvertAll(account => Hero.FindCurrent(service, account)!);

    public static bool IsResident(Database db, long account) =>
        db.QueryScalar<bool>($"SELECT 1 FROM account WHERE serial = {account} AND login_type = {LoginType}");

    /// <summary>
    /// From now on this one was last seen so long ago, and not between an hour and two days like the others.
    /// </summary>
    public static void KeepAway(LocalService service, long account, TimeSpan away)
    {
        service.Db.Execute($"UPDATE resident SET hours_away = {(int)away.TotalHours} WHERE account = {account}");
        MoveLastLogins(service);
    }

    /// <summary>
    /// Whoever joins a guild or makes a friend must have been here just now. Does nothing for a player, and for one who
    /// is kept away.
    /// </summary>
    public static void LookIn(LocalService service, long account) =>
        service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO last_seen (account, at)
            SELECT account, {service.Now} FROM resident WHERE account = {account} AND hours_away IS NULL
            """
        );

    /// <summary>The name, with a number behind it where a player of an older world has taken it.</summary>
    internal static string FreeName(string wanted, Predicate<string> isTaken) =>
        Enumerable
            .Range(1, 9)
            .Select(number => number == 1 ? wanted : $"{wanted}{number}")
            .First(name => !isTaken(name));

    /// <summary>
    /// Runs the steps that a world has not had. One that fails is logged, and tried again at the next start.
    /// </summary>
    internal static void Settle(LocalService service)
    {
        var db = service.Db;
        var steps = AttributeScanner.Methods<ResidentMigrationAttribute>().ToDictionary(found => found.Mark.Name);
        var ordered = Schema.InOrder(steps.Select(step => new Migration(step.Key, "", step.Value.Mark.After)));
        db.InTransaction(() =>
        {
            foreach (int world in Enumerable.Range(1, LocalService.WorldCount))
            {
                ordered.ForEach(step =>
                    SafeCall.Run(() => db.InTransaction(() => Take(world, step)), $"residents' step {step.Name}")
                );
            }
        });

        void Take(int world, Migration step)
        {
            bool mayRun =
                step.Name == FirstStep
                || db.QueryScalar<bool>($"SELECT 1 FROM resident_step WHERE (world, name) = ({world}, {step.After})");
            if (
                mayRun
                && db.Execute($"INSERT OR IGNORE INTO resident_step (world, name) VALUES ({world}, {step.Name})") == 1
            )
            {
                steps[step.Name].Method.CreateDelegate<Action<LocalService, int>>()(service, world);
            }
        }
    }

    [ResidentMigration(FirstStep)]
    private static void MoveIn(LocalService service, int world)
    {
        foreach (var row in service.Tables.Rows<ResidentRow>())
        {
            string nickname = FreeName(row.Name, name => Account.FindByNickname(service.Db, name, world) != null);
            long account = Account.Create(service, world, $"{row.Id}", LoginType, device: "").Serial;
            var joined = service.Now.AddDays(-3 * row.Level);
            service.Db.Execute(
                $"UPDATE account SET nickname = {nickname}, created = {joined} WHERE serial = {account}"
            );
            service.Db.Execute($"INSERT INTO resident (account) VALUES ({account})");
            var hero = Veterans.CreateHero(service, account, row.Level, row.Slot);

            // Each is somewhere within his level, as the ranking's gauges show.
            hero.SetExperience(
                hero.Experience + KQ_LevelData.GetLevelData(row.Level)!.a_lEXP * (95 - row.Id * 37 % 90) / 100
            );
        }

        MoveLastLogins(service);
    }

    // PERF: of the hours that are being made up for, only the last one's logins are ever seen.
    [EventListener]
    private static void Visit(HourlyReset reset)
    {
        if (reset.At.AddHours(1) > reset.Service.Clock.Exact)
            MoveLastLogins(reset.Service);
    }

    // Each one's time away grows by the hour until he has been here again.
    private static void MoveLastLogins(LocalService service) =>
        service.Db.Execute(
            $"""
            UPDATE account SET last_login = datetime({service.Now},
                -coalesce(hours_away, 1 + ({service.Now.Ticks
                / TimeSpan.TicksPerHour} + serial * 17) % {MostHoursAway}) || ' hours')
            FROM resident WHERE resident.account = serial
            """
        );
}
