using Orvane.Game;

namespace Orvane.Service.Tests;

public sealed class ClockTests : IDisposable
{
    private static readonly long DailyMission = KQ_MissionMGR.FirstGUIDOf(KQ_MissionType.daily);

    private readonly TempFolder folder = new();
    private readonly List<object> announcements = [];
    private LocalService service;

    public ClockTests() => service = Start(ServiceSetup.TestDate);

    public void Dispose()
    {
        using (folder)
        using (service)
            Assert.Empty(service.Errors);
    }

    [Fact]
    public void Resets_happen_at_each_full_hour_at_midnight_and_on_tuesdays()
    {
        // The tests begin on a Wednesday at 10:10.
        for (int hour = 0; hour < 7 * 24; hour++)
            service.AdvanceClock(TimeSpan.FromHours(1));

        Assert.Equal(7 * 24, Resets<HourlyReset>().Count);
        Assert.Equal(7, Resets<DailyReset>().Count);
        Assert.Single(Resets<WeeklyReset>());
    }

    [Fact]
    public void After_90_days_without_the_service_each_kind_of_reset_runs_only_once()
    {
        // The tests begin at 10:10, so the last hourly reset was at 10:00.
        var lastHourBefore = ServiceSetup.TestDate.Date.AddHours(10);
        var lastHourNow = lastHourBefore.AddDays(90);

        StartAgain(ServiceSetup.TestDate.AddDays(90));

        // The hourly and the daily reset also say since when resets have been missed.
        Assert.Equal([new HourlyReset(service, Previous: lastHourBefore, At: lastHourNow)], Resets<HourlyReset>());
        Assert.Equal(
            [new DailyReset(service, Previous: lastHourBefore.Date, At: lastHourNow.Date)],
            Resets<DailyReset>()
        );
        Assert.Equal([new WeeklyReset(service)], Resets<WeeklyReset>());

        // The next start does not repeat them.
        service.Restart();
        Assert.Single(Resets<HourlyReset>());
    }

    [Fact]
    public void The_date_follows_the_machine_forward_but_goes_back_only_at_the_next_start()
    {
        var minute = TimeSpan.FromMinutes(1);
        var later = ServiceSetup.TestDate.AddDays(3);
        var earlier = ServiceSetup.TestDate.AddHours(-1);

        // Somebody sets the clock of the machine forward.
        service.Setup.Date = later;
        service.AdvanceClock(minute);
        Assert.Equal(later + minute, service.Now);

        // Somebody sets it back. The time of a running service never goes back, so it just goes on.
        service.Setup.Date = earlier;
        service.AdvanceClock(minute);
        Assert.Equal(later + 2 * minute, service.Now);

        // The next start uses the earlier date. The two minutes have really passed, so they still count.
        service.Restart();
        Assert.Equal(earlier + 2 * minute, service.Now);
    }

    /// <summary>
    /// While the date is wrong by a year, the service saves dates of next year. When the date is right again, players
    /// must not have to wait until then.
    /// </summary>
    [Fact]
    public void Resets_points_and_missions_go_on_after_the_date_was_a_year_ahead()
    {
        // The date is a year ahead. Ada spends some points, and completes the mission of the day.
        StartAgain(ServiceSetup.TestDate.AddYears(1));
        var ada = new Peer.BarePlayer(service.Address, "Ada").LogIn();
        SpendAdventurePoints(ada, 50);
        long pointsLeft = AdventurePointsOf(ada);
        CompleteDailyMission(ada);

        // The date is right again, and an hour passes.
        StartAgain(ServiceSetup.TestDate);
        announcements.Clear();
        service.AdvanceClock(TimeSpan.FromHours(1));

        // As usual, there was a reset at the full hour, and Ada has got a new point every few minutes.
        Assert.Single(Resets<HourlyReset>());
        Assert.True(AdventurePointsOf(ada) > pointsLeft);

        // The mission counts as completed today, so Ada gets a new one tomorrow.
        Assert.Equal(ServiceSetup.TestDate.Date, DateOfDailyMission(ada));
    }

    /// <summary>
    /// The tests begin on 9 January 2030 at 10:10. A time that is already over on that day means the next day.
    /// </summary>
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
    public void Timers_fire_at_their_time_unless_they_are_cancelled()
    {
        List<int> firedAtSeconds = [];
        service.RunInTransaction(() =>
        {
            service.Clock.After(TimeSpan.FromSeconds(10), FireEveryTenSeconds);

            // Otherwise, this one would fire after 15 seconds.
            var cancelled = service.Clock.After(TimeSpan.FromSeconds(15), FireEveryTenSeconds);
            cancelled.Cancel();
        });

        // The clock has two methods that let time pass, and timers must fire in both.
        service.AdvanceClock(TimeSpan.FromSeconds(29));
        service.Clock.PassTime(TimeSpan.FromSeconds(1));

        Assert.Equal([10, 20, 30], service.RunInTransaction(firedAtSeconds.ToList));

        void FireEveryTenSeconds()
        {
            firedAtSeconds.Add((int)(service.Now - ServiceSetup.TestDate).TotalSeconds);
            service.Clock.After(TimeSpan.FromSeconds(10), FireEveryTenSeconds);
        }
    }

    [Fact]
    public void Timers_fire_by_themselves_on_a_running_clock()
    {
        // Without a fixed date, the clock of the service runs like any other.
        StartAgain(date: null);
        using var fired = new CountdownEvent(2);
        var moment = TimeSpan.FromMilliseconds(20);

        // Two timers are due at the same time, and one of them is started by a third timer. None may be missed.
        service.RunInTransaction(() => service.Clock.After(moment, StartNextTimer));
        service.RunInTransaction(() => service.Clock.After(2 * moment, CountTimer));

        bool haveBothFired = fired.Wait(millisecondsTimeout: 30_000);
        Assert.True(haveBothFired);

        void StartNextTimer() => service.Clock.After(moment, CountTimer);
        void CountTimer() => fired.Signal();
    }

    /// <summary>
    /// Every two hours, a battlefield is announced, opens, has some extra time, and then pays its rewards. The times of
    /// these phases come from a timetable.
    /// </summary>
    [Fact]
    public void The_phases_of_a_battlefield_follow_each_other()
    {
        // Go from 10:10 to 12:10, past the whole battlefield of 11:00. The service would skip phases if more than an
        // hour passed at once.
        service.AdvanceClock(TimeSpan.FromHours(1));
        service.AdvanceClock(TimeSpan.FromHours(1));

        Assert.Equal(
            [
                "ready begins at 11:00",
                "ready ends",
                "start begins at 11:05",
                "start ends",
                "addition begins at 11:50",
                "addition ends",
                "reward begins at 11:55",
                "reward ends",
            ],
            PhasesOf("battlefield")
        );
    }

    /// <summary>
    /// Bonus events are phases of the schedule "hottime". "goldboost" begins every day at 12:00. "advancestone" takes
    /// the whole Wednesday, and "itemboost" the whole Saturday.
    /// </summary>
    [Fact]
    public void A_clock_jump_ends_the_current_phases_and_begins_those_of_the_new_time()
    {
        var wednesday = new DateTime(2030, 1, 9, 12, 10, 0);
        var saturday = new DateTime(2030, 1, 12, 13, 20, 0);

        service.AdvanceClock(wednesday - service.Now);
        Assert.Equal(["hottime_advancestone begins at 00:00", "hottime_goldboost begins at 12:00"], TakeEvents());

        // The events of Thursday and Friday neither begin nor end.
        service.AdvanceClock(saturday - service.Now);
        Assert.Equal(
            [
                "hottime_goldboost ends",
                "hottime_advancestone ends",
                "hottime_goldboost begins at 12:00",
                "hottime_itemboost begins at 00:00",
            ],
            TakeEvents()
        );

        // The battlefield also has the phase of the new time. It has been open since 13:05.
        Assert.Equal(KQ_BattleStatusType.start, CurrentPhaseOfBattlefield());
    }

    /// <summary>
    /// A schedule repeats its phases in each period. The offset of a phase is the time from the beginning of the period
    /// to that of the phase.
    /// </summary>
    [Fact]
    public void Each_phase_of_a_schedule_takes_some_time_and_fits_into_its_period()
    {
        service.RunInTransaction(() => Assert.All(service.Timetable.Rows, phase =>
            {
                Assert.True(phase.Length > TimeSpan.Zero);
                Assert.True(phase.Length <= phase.Period);
                Assert.True(phase.Offset < phase.Period);
            }));
    }

    private List<T> Resets<T>() => service.RunInTransaction(() => announcements.OfType<T>().ToList());

    private KQ_BattleStatusType CurrentPhaseOfBattlefield() =>
        service.RunInTransaction(() => service.Timetable.CurrentPhaseOf<KQ_BattleStatusType>("battlefield"));

    private long AdventurePointsOf(Peer.BarePlayer player) =>
        service.RunInTransaction(() => LedgerOf(player).AmountOf(KQ_ResourceType.adv_point));

    private void SpendAdventurePoints(Peer.BarePlayer player, int amount) =>
        service.RunInTransaction(() => LedgerOf(player).Charge(KQ_ResourceType.adv_point, amount));

    private Ledger LedgerOf(Peer.BarePlayer player) => new(service, player.Account, "test");

    private void CompleteDailyMission(Peer.BarePlayer player)
    {
        var mission = new StoredMission(
            DailyMission,
            Id: 1,
            Complete: true,
            Rewarded: true,
            Created: service.Now.Date.Ticks,
            Progress: 1
        );
        service.RunInTransaction(() => Missions.Store(service.Db, player.Account, mission));
    }

    private DateTime DateOfDailyMission(Peer.BarePlayer player)
    {
        var missions = service.RunInTransaction(() => Missions.Load(service.Db, player.Account));
        return new DateTime(Assert.Single(missions, mission => mission.Guid == DailyMission).Created);
    }

    private void StartAgain(DateTime? date)
    {
        service.Dispose();
        service = Start(date);
    }

    /// <summary>Returns which bonus events have begun or ended since the last call.</summary>
    private List<string> TakeEvents()
    {
        var events = PhasesOf("hottime");
        announcements.Clear();
        return events;
    }

    /// <summary>Returns what the service has announced about a schedule: each phase that began or ended.</summary>
    private List<string> PhasesOf(string schedule)
    {
        return service.RunInTransaction(() => announcements.Select(Describe).OfType<string>().ToList());

        string? Describe(object announced) =>
            announced switch
            {
                PhaseBegan { Occurrence: var phase } when phase.Row.Name == schedule =>
                    $"{phase.Row.Phase} begins at {phase.Start:HH:mm}",
                PhaseEnded { Occurrence: var phase } when phase.Row.Name == schedule => $"{phase.Row.Phase} ends",
                _ => null,
            };
    }

    private LocalService Start(DateTime? date) =>
        new(
            folder.Path,
            Repository.BuiltContent,
            new ServiceSetup
            {
                Date = date,
                Timetable = true,
                EventObserver = announcements.Add,
            }
        );
}
