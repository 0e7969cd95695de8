using static Orvane.Game.KQ_GamePanelCtrl.KQ_PlunderLabel;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the stage of a plunder, in which attackers destroy the core of another guild. The player defends it, unless a
/// test says otherwise.
/// </summary>
public sealed class PlunderStageTests : IDisposable
{
    private const int PointsForHittingCore = 5;
    private const int PointsForDestroyingCore = 100;
    private const int PointsForHittingIntruder = 2;
    private const int PointsForKillingIntruder = 5;

    private readonly StageClient client = new(KQ_StageType.plunder, "btRevival=1", prepare: () =>
    {
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        Rules[DefenderHitBattlePoint] = PointsForHittingCore;
        Rules[ObjectDestroyPoint] = PointsForDestroyingCore;
        Rules[IntruderHitBattlePoint] = PointsForHittingIntruder;
        Rules[IntruderKillBattlePoint] = PointsForKillingIntruder;

        // After 300 seconds, all players do more damage, and after 600 seconds even more.
        Rules[DamageRateWaiting300] = 300;
        Rules[DamageRateWaiting600] = 600;
        Rules[DamageRate150] = 1.5f;
        Rules[DamageRate200] = 2;

        // A guild gets a point for each minute in which its core stands.
        Rules[GuildCoreAlivePointTime] = 60;
    });

    private static Dictionary<KQ_GuildTerritoryBasicType, float> Rules => KQ_GuildChartDataMgr.m_dicTerritoryBasicDATA;

    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    public void Dispose() => client.Dispose();

    /// <summary>So that a core does not stand forever, all players do more damage after some minutes.</summary>
    [Theory]
    [InlineData(0, 1, "")]
    [InlineData(295, 1, "")]
    [InlineData(300, 1.5f, "Fury: damage X1.5")]
    [InlineData(595, 1.5f, "Fury: damage X1.5")]
    [InlineData(600, 2, "Frenzy: damage X2")]
    [InlineData(9000, 2, "Frenzy: damage X2")]
    public void Damage_rises_when_the_core_has_been_standing_for_300_and_for_600_seconds(
        int secondsStanding,
        float expectedDamageRate,
        string expectedText
    )
    {
        // The server sends this time only now and then. In between, the game counts the seconds itself.
        ReceiveCoreTime(secondsStanding - 1);
        client.SkipSeconds(1);
        client.Step();

        Assert.Equal(expectedDamageRate, client.Stage.a_fDR);
        Assert.Equal(expectedText, client.Panel.a_vPlunderBuff!.Text);
    }

    [Fact]
    public void A_new_core_ends_the_higher_damage()
    {
        // The damage is already higher, and would rise again in five seconds.
        ReceiveCoreTime(595);
        client.Step();

        ReceiveCoreTime(0);
        client.SkipSeconds(10);

        Assert.Equal(1, client.Stage.a_fDR);
    }

    [Fact]
    public void While_the_core_of_the_stage_is_destroyed_the_panel_shows_when_it_is_back()
    {
        // A negative time means that the core is back in three seconds.
        ReceiveCoreTime(-3);

        client.SkipSeconds(1);
        Assert.Equal("Core respawns in 2s", client.Panel.a_vPlunderBuff!.Text);

        client.SkipSeconds(3);
        Assert.Equal("", client.Panel.a_vPlunderBuff.Text);
    }

    [Fact]
    public void The_plunder_panel_counts_down_until_the_own_core_is_back()
    {
        // A negative time means that the core is back in 75 seconds.
        client.Stage.AllyGuildCoreTimer(iSecond: -75);
        client.Step();
        Assert.Equal(["01:15"], ShownTimes);

        client.SkipSeconds(15);
        Assert.Equal(["01:00"], ShownTimes);
    }

    [Fact]
    public void The_countdowns_of_a_plunder_allocate_no_memory()
    {
        client.Stage.AllyGuildCoreTimer(iSecond: -75);
        client.Stage.PlunderBuffTimer(iGenSecond: -75);

        Assert.Equal(0, client.BytesAllocatedInFrames());
    }

    /// <summary>A guild gets a point for each minute in which its core stands.</summary>
    [Fact]
    public void The_plunder_panel_shows_how_long_the_own_core_stands_and_when_it_brings_the_next_point()
    {
        const int twoMinutesAndFiveSeconds = 125;

        client.Stage.AllyGuildCoreTimer(twoMinutesAndFiveSeconds);
        client.Step();

        Assert.Equal(["02:05", "55"], ShownTimes);
    }

    [Fact]
    public void The_plunder_panel_hides_the_time_until_the_next_point_if_the_rule_for_it_is_missing()
    {
        const int twoMinutesAndFiveSeconds = 125;

        // Without this rule from a table, the game does not know how often a guild gets a point for its core.
        Rules.Remove(GuildCoreAlivePointTime);

        client.Stage.AllyGuildCoreTimer(twoMinutesAndFiveSeconds);
        client.Step();

        Assert.Equal(["02:05"], ShownTimes);
    }

    [Fact]
    public void The_plunder_panel_shows_a_dash_for_a_guild_without_a_rank() =>
        Assert.Equal("-", client.Panel.GetPlunderLabel(guild_plunder_rank)!.Text);

    [Theory]
    [InlineData(true, false, PointsForHittingIntruder)]
    [InlineData(true, true, PointsForHittingIntruder + PointsForKillingIntruder)]
    [InlineData(false, true, 0)]
    public void Defenders_get_points_only_for_intruders_whom_they_have_hit(
        bool isHit,
        bool isKilled,
        int expectedPoints
    )
    {
        const int intruder = 1;
        client.Stage.EntryIntruder(intruder);

        client.Stage.UpdateIntruder(intruder, isHit, isKilled);

        Assert.Equal(expectedPoints, client.Stage.GetBattlePoint(isFinish: false));
    }

    [Fact]
    public void After_the_first_hit_on_an_intruder_only_their_death_brings_more_points()
    {
        const int intruder = 1;
        HitNewIntruder(intruder);

        client.Stage.UpdateIntruder(intruder, IntruderHIT: true, IntruderKILL: false);
        Assert.Equal(PointsForHittingIntruder, client.Stage.GetBattlePoint(isFinish: false));

        client.Stage.UpdateIntruder(intruder, IntruderHIT: true, IntruderKILL: true);
        Assert.Equal(PointsForHittingIntruder + PointsForKillingIntruder, client.Stage.GetBattlePoint(isFinish: false));
    }

    [Fact]
    public void Defenders_get_no_points_for_intruders_who_are_not_in_the_room()
    {
        const int unknown = 1;

        client.Stage.UpdateIntruder(unknown, IntruderHIT: true, IntruderKILL: true);

        Assert.Equal(0, client.Stage.GetBattlePoint(isFinish: false));
    }

    [Fact]
    public void The_hero_gets_the_points_for_an_intruder_once_when_the_intruder_leaves()
    {
        const int leaving = 1;
        const int staying = 2;
        HitNewIntruder(leaving);
        HitNewIntruder(staying);

        client.Stage.RemoveIntruder(leaving);
        client.Stage.RemoveIntruder(leaving);

        Assert.Equal(PointsForHittingIntruder, client.Hero.a_lBattlePoint);

        // The points for the other intruder are still to come.
        Assert.Equal(PointsForHittingIntruder, client.Stage.GetBattlePoint(isFinish: false));
    }

    /// <summary>The game reports the points to the service, which pays rewards for them.</summary>
    [Fact]
    public void When_the_core_is_destroyed_all_points_of_its_defender_are_reported()
    {
        const int earlierPoints = 7;
        client.Hero.AddBattlePoint(earlierPoints);
        HitNewIntruder(intruder: 1);

        DestroyCore();

        Assert.Equal(earlierPoints + PointsForHittingIntruder, ReportedPointsOfPlayer);

        // Only attackers get points for their guild when a core is destroyed.
        Assert.Equal(0, ReportedPointsForGuild);

        // The hero has no points left that could be reported again.
        Assert.Equal(0, client.Hero.a_lBattlePoint);
    }

    [Fact]
    public void Defenders_see_a_short_message_when_their_core_is_destroyed()
    {
        DestroyCore();
        client.WaitForText("The core has fallen");

        // Three seconds later, the same message has gone.
        const string keyOfMessage = "text_key_plunder_banner_lost";
        client.SkipSeconds(3);
        Assert.True(client.IsTextAbsent(keyOfMessage));
    }

    [Fact]
    public void Intruders_who_stay_after_the_core_is_destroyed_bring_no_more_points()
    {
        const int intruder = 1;
        HitNewIntruder(intruder);
        DestroyCore();

        client.Stage.UpdateIntruder(intruder, IntruderHIT: true, IntruderKILL: true);

        Assert.Equal(0, client.Stage.GetBattlePoint(isFinish: false));
    }

    /// <summary>
    /// Attackers get points for having hit a core (also called crystal), and their guild gets points for its
    /// destruction.
    /// </summary>
    [Theory]
    [InlineData(true, PointsForDestroyingCore)]
    [InlineData(false, 0)]
    public void A_dead_attacker_brings_the_guild_no_points_for_the_destruction_of_a_core(
        bool isAlive,
        int expectedPointsForGuild
    )
    {
        // The red team attacks. The player belongs to it, and has hit the core.
        var attacker = client.Stage.a_vMainChar!;
        attacker.a_vTeam = (int)KQ_TeamType.Red;
        attacker.a_isCrystalHit = true;
        attacker.SetHP(isAlive ? 1 : 0);

        DestroyCore();

        Assert.Equal(expectedPointsForGuild, ReportedPointsForGuild);
        Assert.Equal(PointsForHittingCore, ReportedPointsOfPlayer);

        // The attacker must hit the next core to get points for it.
        Assert.False(attacker.a_isCrystalHit);
    }

    /// <summary>Points for the guild that were reported when the core was destroyed.</summary>
    private long ReportedPointsForGuild => (long)client.Stage.a_vPlunderPointData.X;

    /// <summary>Points of the player that were reported when the core was destroyed.</summary>
    private long ReportedPointsOfPlayer => (long)client.Stage.a_vPlunderPointData.Y;

    /// <summary>The times about the core that the panel shows now.</summary>
    private IEnumerable<string> ShownTimes =>
        new[] { guild_core_enable, guild_core_disable, guild_core_alive_point_time }
            .Select(client.Panel.GetPlunderLabel)
            .Where(label => label!.Owner.Active)
            .Select(label => label!.Text);

    /// <summary>
    /// Receives how long the core of this stage has been standing, or minus the seconds until it is back.
    /// </summary>
    private static void ReceiveCoreTime(int secondsStanding) =>
        Network.OnCS_TERRITORY_ACK(
            null,
            new() { btBattle = (byte)KQ_GuildWarState.Plunder, iGenSecond = secondsStanding }
        );

    /// <summary>Lets an intruder enter the stage, and the player hit them.</summary>
    private void HitNewIntruder(int intruder)
    {
        client.Stage.EntryIntruder(intruder);
        client.Stage.UpdateIntruder(intruder, IntruderHIT: true, IntruderKILL: false);
    }

    private static void DestroyCore() =>
        Network.OnCS_TERRITORYEND_ACK(Network.GetHost(GROUP_TYPE.GAME_ROOM), new CS_TERRITORYEND_ACK());
}
