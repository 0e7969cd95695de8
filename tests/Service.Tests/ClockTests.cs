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
    public void Resets_happen_at_each_full_hour_at_midnight_and_on_tuesdays()
    {
        // The tests begin on a Wednesday at 10:10.
        for (int hour = 0; hour < 7 * 24; hour++)
            service.Advance(TimeSpan.FromHours(1));

        Assert.Equal(7 * 24, Resets<HourlyReset>().Count);
        Assert.Equal(7, Resets<DailyReset>().Count);
        Assert.Single(Resets<WeeklyReset>());
    }

    [Fact]
    public void Resets_that_were_missed_run_once()
    {
        // The tests begin at 10:10, so the last reset was at 10:00.
        var lastHour = ServiceSetup.TestDate.AddMinutes(-10);

        // The service was off for 90 days.
        StartAgain(ServiceSetup.TestDate.AddDays(90));

        // A reset knows the time of the one before it, and its own.
        Assert.Equal([new HourlyReset(service, lastHour, lastHour.AddDays(90))], Resets<HourlyReset>());
        Assert.Equal([new DailyReset(service, lastHour.Date, lastHour.Date.AddDays(90))], Resets<DailyReset>());
        Assert.Equal([new WeeklyReset(service)], Resets<WeeklyReset>());

        // They do not run again at the next start.
        service.Restart();
        Assert.Single(Resets<HourlyReset>());
    }

    [Fact]
    public void The_date_follows_the_machine_forward_but_goes_back_only_at_the_next_start()
    {
        // The date of the machine jumps forward by three days.
        var later = ServiceSetup.TestDate.AddDays(3);
        service.Setup.Date = later;
        service.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(later.AddMinutes(1), service.Now);

        // The date jumps back, but for the running service it only gets a minute later.
        var earlier = ServiceSetup.TestDate.AddHours(-1);
        service.Setup.Date = earlier;
        service.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(later.AddMinutes(2), service.Now);

        // The next start takes over the earlier date. Two minutes have passed in the test.
        service.Restart();
        Assert.Equal(earlier.AddMinutes(2), service.Now);
    }

    [Fact]
    public void Nothing_waits_for_a_date_that_was_a_year_ahead()
    {
        // While the date is wrong by a year, Ada completes a mission and spends adventure points.
        StartAgain(ServiceSetup.TestDate.AddYears(1));
        var ada = new Peer.BarePlayer(service.Address, "Ada").LogIn();
        var dailyMission = new StoredMission(
            KQ_MissionMGR.FirstGUIDOf(KQ_MissionType.daily),
            Id: 1,
            Complete: true,
            Rewarded: true,
            Created: service.Now.Date.Ticks,
            Progress: 1
        );
        service.RunInTransaction(() => Missions.Store(service.Db, ada.Account, dailyMission));
        service.RunInTransaction(() => LedgerOf(ada).Charge(KQ_ResourceType.adv_point, 50));
        long pointsLeft = service.RunInTransaction(() => LedgerOf(ada).AmountOf(KQ_ResourceType.adv_point));

        // The date is right again. The next hour must bring the usual reset and new points.
        StartAgain(ServiceSetup.TestDate);
        // Count only the resets from now on.
        heard.Clear();
        service.Advance(TimeSpan.FromHours(1));

        Assert.Single(Resets<HourlyReset>());
        long recharged = service.RunInTransaction(() => LedgerOf(ada).AmountOf(KQ_ResourceType.adv_point));
        Assert.True(recharged > pointsLeft);

        // The mission now counts as one of today, and not of next year.
        var storedMission = Assert.Single(
            service.RunInTransaction(() => Missions.Load(service.Db, ada.Account)),
            mission => mission.Guid == dailyMission.Guid
        );
        Assert.Equal(ServiceSetup.TestDate.Date.Ticks, storedMission.Created);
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
    public void Timers_fire_at_their_time_unless_cancelled_and_can_start_the_next_one()
    {
        List<int> firedAtSeconds = [];

        // The second timer would fire after 20 seconds, but is cancelled at once.
        service.RunInTransaction(() =>
        {
            service.Clock.After(TimeSpan.FromSeconds(10), FireEvery45Seconds);
            service.Clock.After(TimeSpan.FromSeconds(20), FireEvery45Seconds).Cancel();
        });

        service.Advance(TimeSpan.FromSeconds(144));

        // Time can pass in two ways, with Advance and with PassTime. The last timer is due after 145 seconds.
        service.Clock.PassTime(TimeSpan.FromSeconds(1));

        Assert.Equal([10, 55, 100, 145], service.RunInTransaction(firedAtSeconds.ToList));

        void FireEvery45Seconds()
        {
            firedAtSeconds.Add((int)(service.Now - ServiceSetup.TestDate).TotalSeconds);
            service.Clock.After(TimeSpan.FromSeconds(45), FireEvery45Seconds);
        }
    }

    [Fact]
    public void Timers_fire_by_themselves_on_a_running_clock()
    {
        // Without a fixed date, the clock runs by itself.
        StartAgain(date: null);
        using var fired = new CountdownEvent(2);
        var moment = TimeSpan.FromMilliseconds(20);

        // The first timer starts another one. A third one is due at the same time as that.
        service.RunInTransaction(() =>
            service.Clock.After(moment, () => service.Clock.After(moment, () => fired.Signal()))
        );
        service.RunInTransaction(() => service.Clock.After(2 * moment, () => fired.Signal()));
        Assert.True(fired.Wait(millisecondsTimeout: 30_000));
    }

    [Fact]
    public void The_phases_of_a_schedule_follow_each_other()
    {
        // The tests begin at 10:10. A jump of more than an hour would skip phases.
        service.Advance(TimeSpan.FromHours(1));
        service.Advance(TimeSpan.FromHours(1));

        // The battlefield is announced, opens, has some extra time, and then pays its rewards.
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

    [Fact]
    public void A_clock_jump_ends_the_current_phases_and_begins_those_of_the_new_time()
    {
        // On Wednesday at 12:10, two bonus events are running. Their schedule is called "hottime".
        service.Advance(TimeSpan.FromHours(2));
        Assert.Equal(
            ["hottime_advancestone begins at 00:00", "hottime_goldboost begins at 12:00"],
            PhasesOf("hottime")
        );
        heard.Clear();

        // On Saturday at 13:20, the events of the days between are not announced.
        service.Advance(TimeSpan.FromDays(3) + TimeSpan.FromMinutes(70));
        Assert.Equal(
            [
                "hottime_goldboost ends",
                "hottime_advancestone ends",
                "hottime_goldboost begins at 12:00",
                "hottime_itemboost begins at 00:00",
            ],
            PhasesOf("hottime")
        );

        // The battlefield, which opens every second hour at five past, has also reached the phase of the new time.
        var battlefieldPhase = service.RunInTransaction(() =>
            service.Timetable.CurrentPhaseOf<KQ_BattleStatusType>("battlefield")
        );
        Assert.Equal(KQ_BattleStatusType.start, battlefieldPhase);
    }

    /// <summary>
    /// A phase begins again in each period. The offset is the time from the beginning of the period to that of the
    /// phase, and the column "Minutes" sets the length of the phase.
    /// </summary>
    [Fact]
    public void Each_phase_of_a_schedule_takes_some_time_and_fits_into_its_period() =>
        service.RunInTransaction(() =>
            Assert.All(service.Timetable.Rows, row =>
                Assert.True(row.Minutes > 0 && row.Length <= row.Period && row.Offset < row.Period)
            )
        );

    private List<T> Resets<T>() => service.RunInTransaction(() => heard.OfType<T>().ToList());

    private Ledger LedgerOf(Peer.BarePlayer player) => new(service, player.Account, "test");

    private void StartAgain(DateTime? date)
    {
        service.Dispose();
        service = Start(date);
    }

    /// <summary>Returns what the service has announced about a schedule: each phase that began or ended.</summary>
    private List<string> PhasesOf(string schedule)
    {
        return service.RunInTransaction(() => heard.Select(Describe).OfType<string>().ToList());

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
                EventObserver = heard.Add,
            }
        );
}
