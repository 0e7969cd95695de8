using Orvane.Game;

namespace Orvane.Service.Tests;

public sealed class ClockTests : IDisposable
{
    private readonly TempFolder folder = new();
    private readonly List<object> heard = [];
    private LocalService service;

    public ClockTests() => service = Start(ServiceSetup.TestDate);

    public void Dispose()
    {
        using (folder)
        using (service)
            Assert.Empty(service.Errors);
    }

    [Fact]
    public void Calls_are_served_while_the_service_catches_up_on_years_of_simulation()
    {
        using var world = new TempFolder();
        var setup = new ServiceSetup { Residents = true, Timetable = true };
        using (var first = new LocalService(world.Path, Repository.BuiltContent, setup))
            first.RunInTransaction(() => true);

        using var later = new LocalService(
            world.Path,
            Repository.BuiltContent,
            setup with
            {
                Date = ServiceSetup.TestDate.AddYears(5),
            }
        );
        Assert.False(later.RunInTransaction(() => later.Clock.CaughtUp.IsCompleted));
    }

    [Fact]
    public void Each_reset_happens_once_and_in_order_through_clock_jumps_restarts_and_a_year_offline()
    {
        service.Advance(TimeSpan.FromDays(7));
        service.Restart();
        service.Advance(TimeSpan.FromMinutes(50));
        foreach (double daysLater in new[] { -0.5, 358 })
        {
            service.Dispose();
            service = Start(ServiceSetup.TestDate.AddDays(daysLater));
        }

        // The login waits until the service has caught up on the missed time.
        new Peer.BarePlayer(service.Address, "Ada").LogIn();
        Assert.Equal(ServiceSetup.TestDate.AddYears(1).AddMinutes(50), service.Now);
        var hours = Enumerable
            .Range(1, 365 * 24 + 1)
            .Select(hour => ServiceSetup.TestDate.AddMinutes(-10).AddHours(hour));
        Assert.Equal(
            hours.SelectMany(Due),
            service.RunInTransaction(() => heard.Select(Turnover).OfType<string>().ToList())
        );

        static IEnumerable<string> Due(DateTime at) =>
            new[]
            {
                $"hour {at}",
                at.Hour == 0 ? $"day {at}" : null,
                at is { Hour: 0, DayOfWeek: DayOfWeek.Tuesday } ? $"week {at}" : null,
                at is { Hour: 0, Day: 1 } ? $"month {at}" : null,
            }.OfType<string>();
    }

    [Fact]
    public void Only_the_first_and_last_months_are_caught_up_after_ten_years_offline()
    {
        service.Dispose();
        service = Start(ServiceSetup.TestDate.AddYears(10));
        new Peer.BarePlayer(service.Address, "Ada").LogIn();
        var hours = service.RunInTransaction(() => heard.OfType<HourlyReset>().Select(reset => reset.At).ToList());
        Assert.Equal(
            (ServiceSetup.TestDate.AddMinutes(50), ServiceSetup.TestDate.AddYears(10).AddMinutes(-10)),
            (hours[0], hours[^1])
        );
        Assert.InRange(hours.Count, 365 * 24, 367 * 24);

        // After the gap, the resets resume at midnight, so that the service settles no evening battle that never
        // started.
        var resumed = Assert
            .Single(hours.Zip(hours.Skip(1)), pair => pair.Second - pair.First != TimeSpan.FromHours(1))
            .Second;
        Assert.Equal(0, resumed.Hour);
    }

    [Theory]
    [InlineData(5, "2030-01-09 05:16", 12)]
    [InlineData(24_000, "2030-01-10 10:16", 60)]
    public void A_machine_clock_that_was_ahead_delays_neither_the_date_nor_recharging_points(
        int hours,
        string reached,
        int points
    )
    {
        long ada = new Peer.BarePlayer(service.Address, "Ada").LogIn().Account;
        service.RunInTransaction(() => new Ledger(service, ada, "test").Charge(KQ_ResourceType.adv_point, 50));
        service.Dispose();
        service = Start(ServiceSetup.TestDate.AddHours(-hours));
        new Peer.BarePlayer(service.Address, "Ada").LogIn();
        service.Advance(TimeSpan.FromMinutes(6));
        Assert.Equal(reached, $"{service.Now:yyyy-MM-dd HH:mm}");
        Assert.Equal(
            points,
            service.RunInTransaction(() => new Ledger(service, ada, "test").AmountOf(KQ_ResourceType.adv_point))
        );
    }

    /// <summary>
    /// A machine with an empty battery starts with its clock at a default date, until a person or the network corrects
    /// it.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_machine_clock_that_was_far_behind_expires_no_mail(bool isPutRightInPlay)
    {
        long ada = new Peer.BarePlayer(service.Address, "Ada").LogIn().Account;
        ServiceCommands.Send(folder.Path, service.WebPort, "clock +7d");
        var (day, mails) = (TimeSpan.FromDays(1), Mails());
        service.Dispose();
        service = Start(ServiceSetup.TestDate - 70 * day);
        service.Setup.Date += day / 2;
        service.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(ServiceSetup.TestDate + 8.5 * day, service.Now, TimeSpan.FromMinutes(1));
        if (isPutRightInPlay)
        {
            service.Setup.Date = ServiceSetup.TestDate + day;
            service.Advance(TimeSpan.FromMinutes(1));
            Assert.InRange(service.Now, ServiceSetup.TestDate + 8 * day, ServiceSetup.TestDate + 9 * day);
        }

        service.Dispose();
        service = Start(ServiceSetup.TestDate + 2 * day);
        Assert.Equal(ServiceSetup.TestDate + 9 * day, service.Now, TimeSpan.FromMinutes(2));
        Assert.Equal(mails, Mails());

        int Mails() => service.RunInTransaction(() => Mailbox.GetMails(service, ada).Count);
    }

    /// <summary>
    /// A machine with an empty battery starts each day with the same old date until the network corrects it.
    /// </summary>
    [Fact]
    public void A_machine_that_repeatedly_starts_with_an_old_date_never_runs_a_day_ahead()
    {
        for (var today = ServiceSetup.TestDate; today < ServiceSetup.TestDate.AddDays(5); today = today.AddDays(1))
        {
            service.Dispose();
            service = Start(new DateTime(2015, 1, 1, 0, 5, 0));
            service.Advance(TimeSpan.FromMinutes(1));
            service.Setup.Date = today;
            service.Advance(TimeSpan.FromMinutes(1));
            Assert.InRange(service.Now, today, today.AddDays(1));
        }
    }

    [Fact]
    public void The_repeated_hour_in_autumn_passes_only_once()
    {
        service.Advance(TimeSpan.FromMinutes(1));
        service.Setup.Date = ServiceSetup.TestDate.AddHours(-1);
        service.Advance(TimeSpan.FromMinutes(5));

        // The clock continues from its last check, which happened shortly before or after the first minute passed.
        Assert.InRange(service.Now, ServiceSetup.TestDate.AddMinutes(5), ServiceSetup.TestDate.AddMinutes(6));

        // A traveller's time zone may change in several steps.
        service.Setup.Date = ServiceSetup.TestDate.AddMinutes(-30);
        service.Advance(TimeSpan.FromMinutes(1));
        Assert.InRange(service.Now, ServiceSetup.TestDate.AddMinutes(6), ServiceSetup.TestDate.AddMinutes(7));
        service.Setup.Date = ServiceSetup.TestDate.AddHours(-1);

        // The next start corrects the hours of the day.
        service.Restart();
        Assert.Equal(ServiceSetup.TestDate.AddMinutes(-53), service.Now);
    }

    [Fact]
    public void A_manually_moved_clock_triggers_no_resets_even_if_the_machine_clock_jumps_a_year()
    {
        service.Advance(TimeSpan.FromMinutes(1));
        service.Setup.Date = ServiceSetup.TestDate.AddYears(1);
        service.Advance(TimeSpan.FromMinutes(1));
        Assert.True(service.Clock.CaughtUp.IsCompleted);
    }

    [Theory]
    [InlineData("+90m", "2030-01-09 11:40")]
    [InlineData("+7d", "2030-01-16 10:10")]
    [InlineData("18:00", "2030-01-09 18:00")]
    [InlineData("9:30", "2030-01-10 09:30")]
    public void The_clock_command_moves_the_service_time_forward_permanently(string move, string reached)
    {
        Assert.Contains(reached, ServiceCommands.Send(folder.Path, service.WebPort, $"clock {move}"));
        service.Restart();
        Assert.Equal(DateTime.Parse(reached), service.Now);
    }

    [Fact]
    public void Timers_fire_at_their_time_unless_cancelled_and_can_start_the_next_one()
    {
        List<int> seconds = [];
        void Tick()
        {
            seconds.Add((int)(service.Now - ServiceSetup.TestDate).TotalSeconds);
            service.Clock.After(TimeSpan.FromSeconds(45), Tick);
        }

        service.RunInTransaction(() => service.Clock.After(TimeSpan.FromSeconds(10), Tick));
        service.RunInTransaction(() => service.Clock.After(TimeSpan.FromSeconds(20), Tick).Cancel());
        service.Advance(TimeSpan.FromSeconds(144));
        service.Clock.PassTime(TimeSpan.FromSeconds(1));
        Assert.Equal([10, 55, 100, 145], service.RunInTransaction(seconds.ToList));
    }

    [Fact]
    public void Timers_fire_by_themselves_on_a_running_clock()
    {
        service.Dispose();
        service = Start(date: null);
        using var fired = new CountdownEvent(2);
        var moment = TimeSpan.FromMilliseconds(20);
        service.RunInTransaction(() =>
            service.Clock.After(moment, () => service.Clock.After(moment, () => fired.Signal()))
        );
        service.RunInTransaction(() => service.Clock.After(2 * moment, () => fired.Signal()));
        Assert.True(fired.Wait(30000));
    }

    [Fact]
    public void Schedule_phases_follow_each_other_and_a_clock_jump_skips_to_the_current_ones()
    {
        service.Advance(TimeSpan.FromMinutes(50));
        service.Advance(TimeSpan.FromHours(1));
        Assert.Equal(
            [
                "ready 11:00",
                "/ready",
                "start 11:05",
                "/start",
                "addition 11:50",
                "/addition",
                "reward 11:55",
                "/reward",
            ],
            Phases("battlefield")
        );

        service.Advance(TimeSpan.FromDays(3) + TimeSpan.FromMinutes(70));
        Assert.Equal(
            [
                "hottime_advancestone 00:00",
                "hottime_goldboost 12:00",
                "/hottime_goldboost",
                "/hottime_advancestone",
                "hottime_goldboost 12:00",
                "hottime_itemboost 00:00",
            ],
            Phases("hottime")
        );
        Assert.Equal(
            KQ_BattleStatusType.start,
            service.RunInTransaction(() => service.Timetable.CurrentPhaseOf<KQ_BattleStatusType>("battlefield"))
        );
    }

    [Fact]
    public void No_schedule_phase_lasts_longer_than_its_period() =>
        service.RunInTransaction(() =>
            Assert.All(service.Timetable.Rows, row =>
                Assert.True(row.Minutes > 0 && row.Length <= row.Period && row.Offset < row.Period)
            )
        );

    private static string? Turnover(object happening) =>
        happening switch
        {
            HourlyReset reset => $"hour {reset.At}",
            DailyReset reset => $"day {reset.At}",
            WeeklyReset reset => $"week {reset.At}",
            MonthlyReset reset => $"month {reset.At}",
            _ => null,
        };

    private List<string> Phases(string name) =>
        service.RunInTransaction(() =>
            heard
                .Select(happening =>
                    happening switch
                    {
                        PhaseBegan { Occurrence: var one } when one.Row.Name == name =>
                            $"{one.Row.Phase} {one.Start:HH:mm}",
                        PhaseEnded { Occurrence: var one } when one.Row.Name == name => $"/{one.Row.Phase}",
                        _ => null,
                    }
                )
                .OfType<string>()
                .ToList()
        );

    private LocalService Start(DateTime? date)
    {
        var started = new LocalService(
            folder.Path,
            Repository.BuiltContent,
            new ServiceSetup
            {
                Date = date,
                Timetable = true,
                EventObserver = heard.Add,
            }
        );

        // The clock shows the time of a missed reset until the service has caught up on all resets.
        started.RunInTransaction(() => started.Clock.CaughtUp).Wait();
        return started;
    }
}
