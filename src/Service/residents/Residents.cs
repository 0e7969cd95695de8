using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks <c>static void Migration(LocalService service, int world)</c> as a change to the residents that is made once
/// in each world, also in databases that exist already. The database stores the name of the migration, so never change
/// it.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ResidentMigrationAttribute(string name) : Attribute
{
    public string Name => name;

    /// <summary>The migration that has to run before this one.</summary>
    public string After { get; set; } = Residents.FirstMigration;
}

/// <summary>A resident: the nickname, and the level and class slot of the hero.</summary>
[ServiceTable("resident")]
public sealed record ResidentRow(int Id, string Name, int Level, byte Slot);

/// <summary>
/// The residents are simulated players, so that a world is never empty. They have normal accounts, but with a type of
/// login that no player can use.
/// </summary>
public static class Residents
{
    /// <summary>The migration that creates the residents.</summary>
    public const string FirstMigration = "residents";

    /// <summary>A type that web calls refuse, so nobody can log in as a resident.</summary>
    public const KQ_AccountType LoginType = KQ_AccountType.count;

    [Migration("residents")]
    internal const string Tables = """
        CREATE TABLE resident (account INTEGER PRIMARY KEY REFERENCES account, hours_away INTEGER);
        CREATE TABLE resident_step (world INTEGER NOT NULL, name TEXT NOT NULL, PRIMARY KEY (world, name))
        """;

    private const int MaxHoursAway = 46;

    /// <summary>Returns the heroes of all residents of a world, from the strongest to the weakest.</summary>
    public static List<Hero> GetHeroes(LocalService service, int world) =>
        service
            .Db.QueryColumn<long>(
                $"SELECT serial FROM account JOIN resident ON account = serial WHERE world = {world} ORDER BY serial"
            )
            .ConvertAll(account => Hero.FindCurrent(service, account)!);

    public static bool IsResident(Database db, long account) =>
        db.QueryScalar<bool>($"SELECT 1 FROM account WHERE serial = {account} AND login_type = {LoginType}");

    /// <summary>
    /// Sets how long ago a resident was last online. It then stays like that, while other residents seem to log in at
    /// least every two days.
    /// </summary>
    public static void SetTimeAway(LocalService service, long account, TimeSpan away)
    {
        service.Db.Execute($"UPDATE resident SET hours_away = {(int)away.TotalHours} WHERE account = {account}");
        UpdateLastLogins(service);
    }

    /// <summary>
    /// Notes that a resident is online now. Call it when a resident does something that players notice, such as joining
    /// a guild. Does nothing for players, and for residents with a fixed time from <see cref="SetTimeAway"/>.
    /// </summary>
    public static void MarkAsSeenNow(LocalService service, long account) =>
        service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO last_seen (account, at)
            SELECT account, {service.Now} FROM resident WHERE account = {account} AND hours_away IS NULL
            """
        );

    /// <summary>
    /// Returns a name for a resident or a resident's guild. If a player has chosen the same name already, a number is
    /// added.
    /// </summary>
    internal static string ChooseFreeName(string preferredName, Predicate<string> isTaken)
    {
        if (!isTaken(preferredName))
            return preferredName;
        return Enumerable.Range(2, 8).Select(number => $"{preferredName}{number}").First(name => !isTaken(name));
    }

    /// <summary>
    /// Runs the migrations that the residents (simulated players) of a world have not had yet. Each feature has one
    /// that gives them something. If one fails, the error is logged, and the next start of the service tries again.
    /// </summary>
    internal static void RunMigrations(LocalService service)
    {
        var methods = AttributeScanner.FindMethods<ResidentMigrationAttribute>().ToDictionary(found => found.Mark.Name);
        var migrations = SortMigrations(methods.Values.Select(found => found.Mark));

        // One transaction for everything is faster than one for each migration. Inside it, each migration has a nested
        // one, so that a failure undoes only that migration.
        service.Db.InTransaction(() =>
        {
            foreach (int world in Enumerable.Range(1, LocalService.WorldCount))
            {
                foreach (var migration in migrations)
                    TryRunMigration(service, world, migration, methods[migration.Name].Method);
            }
        });
    }

    /// <summary>Returns the residents' migrations in the order in which they have to run.</summary>
    private static List<Migration> SortMigrations(IEnumerable<ResidentMigrationAttribute> marks) =>
        // These migrations are methods, so they have no SQL script.
        Schema.InOrder(marks.Select(mark => new Migration(mark.Name, Script: "", mark.After)));

    /// <summary>Runs a migration. If it fails, only its own changes are rolled back.</summary>
    private static void TryRunMigration(LocalService service, int world, Migration migration, MethodInfo method)
    {
        var run = method.CreateDelegate<Action<LocalService, int>>();
        SafeCall.Run(
            () => service.Db.InTransaction(() => RunMigration(service, world, migration, run)),
            $"residents' step {migration.Name}"
        );
    }

    /// <summary>
    /// Runs a migration, unless the world has had it already, or the migration that has to run before it has failed.
    /// </summary>
    private static void RunMigration(
        LocalService service,
        int world,
        Migration migration,
        Action<LocalService, int> method
    )
    {
        var db = service.Db;
        bool isPossible =
            migration.Name == FirstMigration
            || db.QueryScalar<bool>($"SELECT 1 FROM resident_step WHERE (world, name) = ({world}, {migration.After})");
        if (!isPossible)
            return;

        int addedRows = db.Execute(
            $"INSERT OR IGNORE INTO resident_step (world, name) VALUES ({world}, {migration.Name})"
        );
        if (addedRows == 1)
            method(service, world);
    }

    /// <summary>Creates the accounts and heroes of all residents (simulated players) of a new world.</summary>
    [ResidentMigration(FirstMigration)]
    private static void CreateResidents(LocalService service, int world)
    {
        foreach (var row in service.Tables.Rows<ResidentRow>())
        {
            string nickname = ChooseFreeName(row.Name, name => Account.FindByNickname(service.Db, name, world) != null);
            long account = Account.Create(service, world, $"{row.Id}", LoginType, device: "").Serial;

            // Residents with a higher level have been playing for longer.
            var created = service.Now.AddDays(-3 * row.Level);
            service.Db.Execute(
                $"UPDATE account SET nickname = {nickname}, created = {created} WHERE serial = {account}"
            );
            service.Db.Execute($"INSERT INTO resident (account) VALUES ({account})");
            var hero = Veterans.CreateHero(service, account, row.Level, row.Slot);

            // The rankings show the progress within a level. It is different for each resident: from 6 to 95 percent.
            long experienceOfLevel = KQ_LevelData.GetLevelData(row.Level)!.a_lEXP;
            int progressPercent = 95 - (row.Id * 37 % 90);
            hero.SetExperience(hero.Experience + experienceOfLevel * progressPercent / 100);
        }

        UpdateLastLogins(service);
    }

    [EventListener]
    private static void UpdateLastLoginsEveryHour(HourlyReset reset) => UpdateLastLogins(reset.Service);

    /// <summary>
    /// Sets when the residents were online last. The time since then grows every hour. After <see cref="MaxHoursAway"/>
    /// hours it begins again, as if the resident had just logged in. The account's serial makes it different for each
    /// resident.
    /// </summary>
    private static void UpdateLastLogins(LocalService service)
    {
        long currentHour = service.Now.Ticks / TimeSpan.TicksPerHour;
        service.Db.Execute(
            $"""
            UPDATE account SET last_login = datetime({service.Now},
                -coalesce(hours_away, 1 + ({currentHour} + serial * 17) % {MaxHoursAway}) || ' hours')
            FROM resident WHERE resident.account = serial
            """
        );
    }
}
