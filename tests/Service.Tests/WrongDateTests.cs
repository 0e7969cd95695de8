using System.Globalization;
using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests a machine whose date is wrong for a while. The game is played for forty minutes after each start.
/// </summary>
public sealed class WrongDateTests : IDisposable
{
    private const int HalfAMonth = 6030,
        Club = 6040;

    private static readonly TimeSpan Playtime = TimeSpan.FromMinutes(40);

    private readonly TempFolder folder = new();
    private readonly long ada;
    private readonly int mails;
    private LocalService service;

    public WrongDateTests()
    {
        service = Start(At("2030-01-09 20:00"));
        ada = new BarePlayer(service.Address, "Ada").LogIn().Account;
        mails = Mails();
        Play();
    }

    public void Dispose()
    {
        using (folder)
        using (service)
            Assert.Empty(service.Errors);
    }

    [Theory]
    [InlineData("right", "01-10 20:00 = 01-10 20:00", "01-10 21:00 = 01-10 21:00", "01-12 08:00 = 01-12 08:00")]
    [InlineData(
        "an empty battery",
        "2026-01-01 00:05 = 01-10 00:05",
        "2026-01-01 00:50 = 01-10 00:50",
        "2026-01-01 00:05 = 01-11 00:05",
        "2026-01-01 00:05 = 01-12 00:05",
        "2026-01-01 00:05 = 01-13 00:05",
        "01-13 20:00 = 01-13 20:00",
        "2026-01-01 00:05 = 01-14 00:05",
        "01-13 23:00 = 01-13 23:00",
        "2026-01-01 00:05 = 01-14 00:05",
        "01-14 20:00 = 01-14 20:00",
        "01-15 20:00 = 01-15 20:00"
    )]
    [InlineData(
        "a year ahead once",
        "2031-01-10 20:00 = 2031-01-10 20:00",
        "01-10 21:00 = 2031-01-11 21:00",
        "01-11 20:00 = 2031-01-12 20:00",
        "01-11 23:00 = 2031-01-12 23:00",
        "01-12 18:00 = 2031-01-13 18:00",
        "01-22 20:00 = 2031-01-14 20:00"
    )]
    [InlineData(
        "a month ahead once",
        "02-10 20:00 = 02-10 20:00",
        "01-11 20:00 = 02-11 20:00",
        "01-18 20:00 = 02-12 20:00"
    )]
    [InlineData(
        "a year behind once",
        "2029-01-10 21:00 = 01-10 21:00",
        "01-10 22:00 = 01-10 22:00",
        "01-11 20:00 = 01-11 20:00"
    )]
    [InlineData(
        "journeys",
        "01-09 11:00 = 01-09 11:00",
        "01-10 20:00 = 01-10 20:00",
        "01-11 00:30 = 01-11 00:30",
        "01-10 07:30 = 01-10 07:30",
        "01-11 20:00 = 01-11 20:00",
        "01-12 08:00 = 01-12 08:00"
    )]
    public void A_wrong_machine_date_skips_no_game_day_and_loses_no_mail(string what, params string[] starts)
    {
        foreach (string[] dates in starts.Select(start => start.Split(" = ")))
        {
            Begin(At(dates[0]));
            Assert.Equal(
                $"{what}, {dates[0]}: {At(dates[1]):g}, {mails}",
                $"{what}, {dates[0]}: {service.Now:g}, {Mails()}"
            );
            Play();
        }
    }

    [Theory]
    [InlineData(31, 7, 8)]
    [InlineData(365, 7, 62)]
    [InlineData(365, 1, 8)]
    [InlineData(20, 3, 12)]
    public void Each_evening_is_a_new_game_day_until_the_real_date_has_caught_up(
        int daysAhead,
        int between,
        int evenings
    )
    {
        var today = At("2030-01-10 20:00");
        Begin(today.AddDays(daysAhead));
        for (int evening = 0; evening < evenings; evening++)
        {
            var before = service.Now;
            today = today.AddDays(between);
            Begin(today.AddMinutes(evening % 3 * 50));
            Assert.True(service.Now.Date > before.Date, $"evening {evening}: {before}, {service.Now}");
            Play();
        }

        Assert.Equal(between > 1, service.Now.Date == today.Date);
    }

    /// <summary>
    /// The weekly reward is mailed when the service catches up on its week, and expires a month later.
    /// </summary>
    [Fact]
    public void A_date_two_months_ahead_does_not_expire_the_weekly_reward()
    {
        service.RunInTransaction(() =>
            ArenaStandings.Save(
                service.Db,
                ArenaStandings.AddPoints(Veterans.CreateHero(service, ada, 30, 0), 500) with
                {
                    Wins = 5,
                }
            )
        );
        int had = Mails();
        Begin(At("2030-03-10 20:00"));
        Assert.Equal(had + 1, Mails());
    }

    [Theory]
    [InlineData(2, "01-10 20:00", "03-10 20:00", "01-11 20:00")]
    [InlineData(3, "01-10 22:00", "03-10 08:00", "01-11 22:00", "06-10 08:00", "01-12 22:00")]
    public void A_date_months_ahead_does_not_use_up_paid_days(int daysPlayed, params string[] starts)
    {
        long hero = service.RunInTransaction(() => Veterans.CreateHero(service, ada, 30, 0).Serial);
        service.RunInTransaction(() => new Ledger(service, ada, "test").Pay(KQ_ResourceType.odin, 400));
        var player = new BarePlayer(service.Address, "Ada").LogIn();
        foreach (int bought in (int[])[HalfAMonth, Club])
        {
            Assert.Equal(
                0,
                BarePlayer.ResultOf(player.Change(KQ_API.kq_shop_purchase, "01", "Ada", ada, hero, 0, bought))
            );
        }
        foreach (string date in starts)
        {
            Begin(At(date));
            Play();
        }

        Assert.NotEmpty(
            service.RunInTransaction(() => Buffs.GetActiveSince(Hero.FindById(service, hero)!, service.Now))
        );
        var joined = service.RunInTransaction(() =>
            service.Db.QueryScalar<DateTime>($"SELECT last FROM shop_purchase WHERE shop_id = {Club}")
        );
        Assert.Equal(daysPlayed, (service.Now.Date - joined.Date).Days);
    }

    /// <summary>
    /// The reward for the week in which the player played is kept for them. Other mail expires as usual.
    /// </summary>
    [Fact]
    public void Mail_from_the_first_week_and_the_last_month_is_there_after_three_months_away()
    {
        Begin(At("2030-04-10 20:00"), Write);
        var weeks = service
            .RunInTransaction(() => Mailbox.GetMails(service, ada))
            .Where(mail => mail.Heading == "week")
            .Select(mail => mail.Title);
        Assert.Equal(["01-15", "03-12", "03-19", "03-26", "04-02", "04-09"], weeks);

        void Write(object happening)
        {
            if (happening is WeeklyReset week)
            {
                new Ledger(week.Service, ada, "test").SendMail(
                    new Mail("week", KQ_ResourceType.gold, 1) { Title = $"{week.At:MM-dd}" }
                );
            }
        }
    }

    private static DateTime At(string date) =>
        DateTime.Parse(date.Length < 16 ? $"2030-{date}" : date, CultureInfo.InvariantCulture);

    private void Begin(DateTime machine, Action<object>? witness = null)
    {
        service.Dispose();
        service = Start(machine, witness);

        // The clock shows the time of a missed reset until the service has caught up on all resets.
        service.RunInTransaction(() => service.Clock.CaughtUp).Wait();
    }

    private void Play()
    {
        service.Setup.Date += Playtime;
        service.Advance(TimeSpan.FromSeconds(1));
    }

    private int Mails() => service.RunInTransaction(() => Mailbox.GetMails(service, ada).Count);

    private LocalService Start(DateTime machine, Action<object>? witness = null) =>
        new(folder.Path, Repository.BuiltContent, new ServiceSetup { Date = machine, EventObserver = witness });
}
