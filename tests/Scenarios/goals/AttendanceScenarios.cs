namespace Orvane.Scenarios;

/// <summary>
/// Tests the check-in calendars, in which players stamp one day on each day that they play. New players begin with a
/// welcome week, which the monthly check-in follows.
/// </summary>
public sealed class AttendanceScenarios : IDisposable
{
    private const string Map = KQ_Constant.m_strSceneStage;
    private const string Town = KQ_Constant.m_strSceneTown;
    private const string WelcomeWeek = "Welcome week";
    private const string MonthlyCheckIn = "Daily check-in";
    private const string FirstRewardOfWeek = "You received: 10,000 gold";
    private const string SecondRewardOfWeek = "You received: 50 Odin";
    private const string FirstRewardOfMonth = "You received: 5,000 gold";
    private const string SecondRewardOfMonth = "You received: 20";

    private readonly Scenario scenario = new() { AutomaticPopups = AutomaticPopups.Attendance };

    public void Dispose() => scenario.Dispose();

    /// <summary>The calendar opens by itself in town.</summary>
    [Fact]
    public void The_welcome_week_offers_one_stamp_on_each_day_on_which_the_player_comes()
    {
        var player = scenario.StartHero(level: 10);
        WaitForCalendar(player, WelcomeWeek);
        Stamp(player, FirstRewardOfWeek);
        Close(player, WelcomeWeek);

        // On the same day, the calendar doesn't open again.
        player.GoTo(Map).GoTo(Town);
        player.WaitFor(() => player.Town.HasStartedUp || player.Town.a_bShowsPopup, frames: 3000);
        Assert.False(player.Shows(WelcomeWeek));

        // Three days later, the player gets the second reward.
        scenario.AdvanceClock(TimeSpan.FromDays(3));
        player.GoTo(Map).GoTo(Town);
        WaitForCalendar(player, WelcomeWeek);
        Stamp(player, SecondRewardOfWeek);
        Close(player, WelcomeWeek);

        // The days between can't be stamped now.
        bool canStampAgain = player.Missions.CheckAttendReward();
        Assert.False(canStampAgain);
    }

    [Fact]
    public void An_open_calendar_offers_the_next_stamp_at_midnight()
    {
        // The player comes back after the welcome week, so the monthly check-in begins.
        scenario.QuitGame(scenario.StartHero(level: 10));
        scenario.AdvanceClock(TimeSpan.FromDays(9));
        var player = scenario.StartGame("Aldric").WaitForSignIn();
        player.AcceptQuestionsUntil(() => Scenes.Current == Town);
        WaitForCalendar(player, MonthlyCheckIn);

        // After the stamp of the day, the button is only for closing the calendar.
        Stamp(player, FirstRewardOfMonth);
        player.WaitForText("Close");

        // On the next day, it is for stamps again.
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        player.WaitForText("Stamp");
        Stamp(player, SecondRewardOfMonth);
    }

    [Fact]
    public void Escape_stamps_the_day_and_then_closes_the_calendar()
    {
        var player = scenario.StartHero(level: 10);
        WaitForCalendar(player, WelcomeWeek);

        player.PressEscape();
        player.WaitForReward(FirstRewardOfWeek);

        player.PressEscape();
        player.WaitFor(() => !player.Shows(WelcomeWeek));
    }

    [Fact]
    public void With_a_full_bag_Escape_closes_the_calendar_and_the_stamp_waits()
    {
        var player = scenario.StartHero(level: 10);
        WaitForCalendar(player, WelcomeWeek);
        var hero = player.HeroRecord;
        while (!hero.IsFullInventory())
            hero.a_vITEMs.Add(hero.a_vITEMs[0]);

        player.PressEscape();

        player.WaitForMessageBox("text_key_error_inven_full");
        Assert.False(player.Shows(WelcomeWeek));
        Assert.True(player.Missions.CheckAttendReward());
    }

    /// <summary>The welcome week has seven stamps, and an eighth day for those who have missed one.</summary>
    [Fact]
    public void The_monthly_check_in_starts_on_the_ninth_day()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);

        StampOneOnEachDay(player, first: 1, last: 7);
        player.Wait(1);
        Assert.False(player.Missions.CheckAttendReward());

        scenario.AdvanceClock(TimeSpan.FromDays(1));
        AssertMonthlyCheckInStarts(player);
    }

    [Fact]
    public void Players_who_stay_away_for_a_day_finish_the_welcome_week_a_day_later()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);
        StampOneOnEachDay(player, first: 1, last: 2);

        // The player stamps the third day, stays away on the fourth one, and returns on the fifth.
        StampDay(player, day: 3);
        scenario.QuitGame(player);
        scenario.AdvanceClock(TimeSpan.FromDays(2));
        player = scenario.StartGame("Aldric").SignIn().GoTo(KQ_ResMGR.CharacterScene);

        // The other four stamps follow. The last one is on the eighth day, not on the seventh.
        StampOneOnEachDay(player, first: 4, last: 7);

        AssertMonthlyCheckInStarts(player);
    }

    [Fact]
    public void A_tap_on_a_day_of_the_calendar_says_what_its_reward_is()
    {
        var player = scenario.StartHero(level: 10);
        WaitForCalendar(player, WelcomeWeek);

        // The reward of the fourth day is gear.
        var fourthDay = player.Town.a_vMissionCTRL!.m_vWeek!.Children[3];
        player.Tap(fourthDay);

        player.WaitFor(() => player.Find("rewardName") != null);
        Assert.Equal("Rare Gear", player.TextOf("rewardName"));
        player.Picture("gear_of_a_day", afterSeconds: 0.6f);
    }

    [Fact]
    public void An_open_calendar_switches_to_the_monthly_check_in_when_the_welcome_week_ends()
    {
        const int DaysOfMonth = 28;
        var player = scenario.StartHero(level: 10);
        WaitForCalendar(player, WelcomeWeek);
        Stamp(player, FirstRewardOfWeek);

        // The welcome week ends while the calendar is open.
        scenario.AdvanceClock(TimeSpan.FromDays(8));

        player.WaitForText(MonthlyCheckIn);
        player.Picture("month");
        var calendar = player.Town.a_vMissionCTRL!;
        Assert.False(calendar.m_vWeek!.ActiveInTree);
        Assert.Equal(DaysOfMonth, calendar.m_vMonth!.Children.Count(day => day.ActiveInTree));
        Stamp(player, FirstRewardOfMonth);
    }

    private static void WaitForCalendar(Player player, string title)
    {
        player.WaitForText(title, frames: 3000);
        player.WaitFor(() => player.Find("popup_wait") == null, frames: 3000);
        player.Wait(0.5f);
        if (player.Find("popup_ad_screen") != null)
            player.PressEscape();
    }

    private static void Stamp(Player player, string reward)
    {
        player.WaitAndTap("stampDay");
        player.WaitForReward(reward);
        player.Picture(reward.Replace("You received: ", ""));
    }

    /// <summary>Taps the button for stamps once more. After the stamp of the day, it closes the calendar.</summary>
    private static void Close(Player player, string title)
    {
        player.WaitAndTap("stampDay");
        player.WaitFor(() => !player.Shows(title));
    }

    /// <summary>Stamps a day of the welcome week through the call that the calendar makes.</summary>
    private static void StampDay(Player player, int day)
    {
        player.WaitFor(() => player.Missions.CheckAttendReward());
        var mission = player.Missions.GetMission(KQ_MissionMGR.m_iNEWBIE_ATTEND_START_ID + day - 1)!;
        player.InGame(() =>
            player.Account.Start(player.Account.DoAPI_MISSION_GETREWARD(mission, KQ_MissionData.NoElement, () => { }))
        );
        player.WaitFor(() => mission.a_bRewarded);
        player.Wait(1);
        Assert.False(player.Missions.CheckAttendReward());
    }

    /// <summary>Stamps days of the welcome week. A day passes after each stamp.</summary>
    private void StampOneOnEachDay(Player player, int first, int last)
    {
        for (int day = first; day <= last; day++)
        {
            StampDay(player, day);
            scenario.AdvanceClock(TimeSpan.FromDays(1));
        }
    }

    private static void AssertMonthlyCheckInStarts(Player player)
    {
        WaitForCalendar(player.GoTo(Town), MonthlyCheckIn);
        player.Picture("ninth_day", afterSeconds: 0.6f);
        Stamp(player, FirstRewardOfMonth);
    }
}
