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

    /// <summary>The bonuses that players see on the map of the adventure, before they select a stage.</summary>
    private static string BonusesOnMap => Events.GetEventContents(mission, bStageUI: true);

    /// <summary>The bonuses that players see when they have selected a stage of the adventure.</summary>
    private static string BonusesForSelectedStage => Events.GetEventContents(mission, bStageUI: false);

    private KQ_Session Room => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    public void Dispose() => client.Dispose();

    /// <summary>The target of a bonus event consists of pairs of modes.</summary>
    [Fact]
    public void A_bonus_event_applies_only_to_the_modes_in_its_target()
    {
        const byte target = AdventureAndDaily | BattlefieldAndPlunder;

        // In code, the adventure is called "mission".
        Assert.Equal([mission, battlefield, daily, plunder], ModesWithBonus(goldboost_free, target));
    }

    /// <summary>Monsters drop something in adventures (mission), trials (subjugate) and on the battlefield.</summary>
    [Theory]
    [InlineData(hottime_goldboost)]
    [InlineData(hottime_itemgraderate)]
    public void A_bonus_for_drops_applies_only_where_monsters_drop_something(KQ_EventType bonus) =>
        Assert.Equal([mission, subjugate, battlefield], ModesWithBonus(bonus, Everywhere));

    /// <summary>
    /// Halcons are stones that players get in daily dungeons and in the two guild wars. Only one guild war is open at a
    /// time.
    /// </summary>
    [Theory]
    [InlineData(KQ_GuildWarState.Territory, territory)]
    [InlineData(KQ_GuildWarState.Plunder, plunder)]
    public void A_bonus_for_halcons_applies_to_daily_dungeons_and_the_open_guild_war(
        KQ_GuildWarState openWar,
        KQ_StageType expectedWar
    )
    {
        KQ_AccountCtrl.a_eWarState = openWar;

        Assert.Equal([daily, expectedWar], ModesWithBonus(hottime_advancestone, Everywhere));
    }

    /// <summary>The line for gold is always the first one.</summary>
    [Fact]
    public void The_bonus_event_label_has_a_line_for_each_kind_of_bonus()
    {
        var label = AddBonusLabel();

        Announce(id: 1, hottime_itemgraderate, percent: 100);
        Announce(id: 2, hottime_goldboost, percent: 50);
        client.Step();

        Assert.Equal("Gold X1.5\nChance of best grade X2", label.Text);
    }

    [Fact]
    public void Of_two_bonus_events_for_gold_the_label_shows_only_the_later_one()
    {
        var label = AddBonusLabel();

        Announce(id: 1, hottime_goldboost, percent: 100);
        Announce(id: 2, hottime_goldboost, percent: 50);
        client.Step();

        Assert.Equal("Gold X1.5", label.Text);
    }

    [Fact]
    public void For_a_selected_stage_the_bonus_for_better_items_names_the_best_grade_there_in_its_colour()
    {
        Announce(id: 1, hottime_itemgraderate, percent: 100);

        // The best items in this stage are uncommon, which is called "advanced" in code.
        KQ_ResMGR.a_inst.a_iCurrentStageID = StageIds.AdventureWithBoss;

        Assert.Equal("Uncommon chance X2", ColourTags.Strip(BonusesForSelectedStage));
        Assert.Contains(KQ_ResMGR.GetRatingColorHex(KQ_ItemGradeType.advanced), BonusesForSelectedStage);
    }

    [Fact]
    public void The_list_of_current_events_replaces_all_earlier_ones()
    {
        Announce(id: 1, hottime_goldboost, percent: 100);

        network.OnCS_ENABLEEVENT_ACK(
            Room,
            new()
            {
                iID = [2],
                btType = [(byte)hottime_expboost],
                btTarget = [AdventureAndDaily],
                iValue = [10],
                dDuration = [60],
            }
        );

        // Only the bonus of 10 percent for experience is left.
        Assert.Equal("EXP X1.1", BonusesOnMap);
    }

    [Fact]
    public void Events_with_missing_values_are_ignored()
    {
        const int complete = 1;
        const int incomplete = 2;

        // The service sends a list for each column. Only the list of IDs has a second entry.
        network.OnCS_ENABLEEVENT_ACK(
            Room,
            new()
            {
                iID = [complete, incomplete],
                btType = [(byte)hottime_expboost],
                btTarget = [AdventureAndDaily],
                iValue = [10],
                dDuration = [60],
            }
        );

        Assert.Equal([complete], Events.a_dicEvent.Keys);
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
    public void The_duration_of_a_bonus_event_is_rounded_down_to_whole_seconds()
    {
        Announce(id: 1, hottime_goldboost, percent: 50, seconds: 2.9);

        client.Wait(1.9f);
        Assert.Single(Events.a_dicEvent);

        client.Wait(0.2f);
        Assert.Empty(Events.a_dicEvent);
    }

    [Fact]
    public void Bonus_events_that_end_together_disappear_one_frame_after_the_other()
    {
        Announce(id: 1, hottime_goldboost, percent: 50, seconds: 1);
        Announce(id: 2, hottime_expboost, percent: 50, seconds: 1);

        while (Events.a_dicEvent.Count == 2)
            client.Step();

        Assert.Single(Events.a_dicEvent);
        client.Step();
        Assert.Empty(Events.a_dicEvent);
    }

    [Fact]
    public void Announcing_a_bonus_event_again_restarts_its_duration()
    {
        Announce(id: 1, hottime_goldboost, percent: 50, seconds: 10);
        client.Wait(6);

        Announce(id: 1, hottime_goldboost, percent: 50, seconds: 10);
        client.Wait(6);

        Assert.Single(Events.a_dicEvent);
    }

    [Fact]
    public void Bonus_events_also_end_while_the_game_is_paused()
    {
        Time.Scale = 0;
        Announce(id: 1, hottime_goldboost, percent: 50, seconds: 2);

        client.Wait(3);

        Assert.Empty(Events.a_dicEvent);
    }

    [Theory]
    [InlineData(2, 58)]
    [InlineData(3, 59)]
    [InlineData(5, 59)]
    [InlineData(6, 60)]
    [InlineData(60, 60)]
    public void Every_three_minutes_an_adventure_point_recharges_until_there_are_60(
        int minutesSinceLastPoint,
        int expectedPoints
    )
    {
        var account = client.Account;

        // The account got its last point at noon.
        account.OnAPI_RESOURCE_UPDATE(
            AccountClient.Table($"Type={(int)KQ_ResourceType.adv_point}, Count=58, MaxTime=2030-01-01 12:00:00")
        );

        account.SetServerDateNow(new DateTime(2030, 1, 1, 12, 0, 0).AddMinutes(minutesSinceLastPoint));
        client.Step(3);

        Assert.Equal(expectedPoints, account.a_lAdventurePoint);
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
