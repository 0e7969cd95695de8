using static Orvane.Game.KQ_EventType;
using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

/// <summary>Tests bonus events, which raise the rewards of some modes for a while.</summary>
public sealed class BonusEventTests : IDisposable
{
    // The target of an event is a mask of these bits.
    private const byte AdventureAndDaily = 1;
    private const byte TrialAndTerritory = 2;
    private const byte BattlefieldAndPlunder = 4;
    private const byte Everywhere = AdventureAndDaily | TrialAndTerritory | BattlefieldAndPlunder;

    private readonly AccountClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;

    private static KQ_EventMGR Events => KQ_EventMGR.a_inst;

    private KQ_Session Room => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    public void Dispose() => client.Dispose();

    /// <summary>In this list of modes, the adventure is called mission, and the trial is called subjugate.</summary>
    [Theory]
    [InlineData(hottime_goldboost, TrialAndTerritory, new[] { subjugate })] // Territories pay no gold.
    [InlineData(hottime_itemgraderate, Everywhere, new[] { mission, subjugate, battlefield })] // Others drop no items.
    [InlineData(
        goldboost_free,
        AdventureAndDaily | BattlefieldAndPlunder,
        new[] { mission, battlefield, daily, plunder }
    )]
    public void A_bonus_event_applies_to_modes_in_its_target_that_pay_such_a_reward(
        KQ_EventType type,
        byte target,
        KQ_StageType[] expectedModes
    ) => Assert.Equal(expectedModes, ModesWithBonus(type, target));

    [Fact]
    public void A_bonus_for_halcons_applies_only_to_the_guild_war_that_is_being_held()
    {
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Territory;

        // Halcons pay for better gear. Daily dungeons always bring them. Territories and plunders are guild wars, of
        // which only one takes place at a time.
        Assert.Equal([daily, territory], ModesWithBonus(hottime_advancestone, Everywhere));

        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        Assert.Equal([daily, plunder], ModesWithBonus(hottime_advancestone, Everywhere));
    }

    [Fact]
    public void The_bonus_event_label_shows_the_latest_event_of_each_kind()
    {
        var label = AddBonusLabel();

        // The second event for gold replaces the first one on the label, although it pays less.
        Announce(id: 1, hottime_itemgraderate, percent: 100);
        Announce(id: 2, hottime_goldboost, percent: 100);
        Announce(id: 3, hottime_goldboost, percent: 50);
        client.Step();

        Assert.Equal("Gold X1.5\nChance of best grade X2", label.Text);
    }

    [Fact]
    public void Before_a_stage_the_bonus_for_better_items_names_its_best_grade()
    {
        Announce(id: 1, hottime_itemgraderate, percent: 100);

        // The player has selected this stage.
        KQ_ResMGR.a_inst.a_iCurrentStageID = StageIds.Intro;

        // The grade has its own colour.
        Assert.Matches(@"^\[\w{8}\]\w+\[-\] chance X2$", Events.GetEventContents(mission, bStageUI: false));
    }

    [Fact]
    public void The_list_of_current_events_replaces_all_earlier_ones()
    {
        Announce(id: 1, hottime_goldboost, percent: 100);

        // The service sends a list for each column. Only the first one has a second entry, so the second event is
        // incomplete.
        network.OnCS_ENABLEEVENT_ACK(
            Room,
            new()
            {
                iID = [5, 6],
                btType = [(byte)hottime_expboost],
                btTarget = [AdventureAndDaily],
                iValue = [10],
                dDuration = [60],
            }
        );

        // Only the bonus of 10 percent for experience is left.
        Assert.Equal("EXP X1.1", Events.GetEventContents(mission, bStageUI: true));
    }

    [Fact]
    public void The_bonus_event_label_disappears_when_the_last_event_ends()
    {
        var label = AddBonusLabel();
        Announce(id: 5, hottime_expboost, percent: 10);
        client.Step();
        Assert.True(label.Owner.Active);

        network.OnCS_EVENT_ACK(Room, new() { iID = 5, bEnable = false });
        client.Step();

        Assert.False(label.Owner.Active);
    }

    [Fact]
    public void A_bonus_event_lasts_whole_seconds_from_its_last_announcement_even_while_paused()
    {
        // The game is paused all the time.
        Time.Scale = 0;
        Announce(id: 1, hottime_goldboost, percent: 50, seconds: 2.9);
        client.Wait(1.5f);

        // This announcement starts the time again. It counts as two seconds.
        Announce(id: 1, hottime_goldboost, percent: 50, seconds: 2.9);

        client.Wait(1.9f);
        Assert.Single(Events.a_dicEvent);

        client.Wait(0.2f);
        Assert.Empty(Events.a_dicEvent);
    }

    [Fact]
    public void Adventure_points_recharge_one_every_three_minutes_up_to_the_maximum()
    {
        const int maximum = 60;
        var account = client.Account;

        // It is noon now, so two minutes have already passed.
        const string lastPoint = "2030-01-01 11:58:00";
        account.OnAPI_RESOURCE_UPDATE(
            AccountClient.Table($"Type={(int)KQ_ResourceType.adv_point}, Count=58, MaxTime={lastPoint}")
        );

        // The next point is due in one minute.
        PassMinutes(0);
        Assert.Equal(58, account.a_lAdventurePoint);
        PassMinutes(1);
        Assert.Equal(59, account.a_lAdventurePoint);

        PassMinutes(2);
        Assert.Equal(59, account.a_lAdventurePoint);
        PassMinutes(1);
        Assert.Equal(60, account.a_lAdventurePoint);

        PassMinutes(9);
        Assert.Equal(maximum, account.a_lAdventurePoint);

        void PassMinutes(int minutes)
        {
            account.SetServerDateNow(account.GetServerDateNow().AddMinutes(minutes));
            client.Step(3);
        }
    }

    private static IEnumerable<KQ_StageType> ModesWithBonus(KQ_EventType type, byte target)
    {
        var bonus = new KQ_EventDB(iID: 1, type, target, iValue: 50, dDuration: 60);
        return Enum.GetValues<KQ_StageType>().Where(bonus.IsEvent);
    }

    /// <summary>Adds the label that shows the bonuses on the map of the adventure.</summary>
    private static Label AddBonusLabel()
    {
        var label = new SceneObject("label").Add<Label>();
        var control = label.Owner.Add<KQ_HottimeCtrl>();
        control.m_vHottimeLabel = label;
        control.a_eHotTimeType = KQ_HotTimeType.Stage;
        KQ_UIBase.a_vCurrentUI!.AddHotTimeCtrl(control);
        return label;
    }

    private void Announce(int id, KQ_EventType type, int percent, double seconds = 60) =>
        network.OnCS_EVENT_ACK(
            Room,
            new()
            {
                iID = id,
                btType = (byte)type,
                btTarget = AdventureAndDaily,
                iValue = percent,
                bEnable = true,
                dDuration = seconds,
            }
        );
}
