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

    /// <summary>
    /// A notice says how long the core has been standing, or minus the seconds until it is back. When it has been
    /// standing for 300 seconds, the damage rises to 150 %, and after 600 seconds to 200 %.
    /// </summary>
    [Theory]
    [InlineData(-3, 1, 1, "Core respawns in 1s")]
    [InlineData(-3, 4, 1, "")]
    [InlineData(295, 2, 1, "")]
    [InlineData(295, 6, 1.5f, "Fury: damage X1.5")]
    [InlineData(595, 2, 1.5f, "Fury: damage X1.5")]
    [InlineData(595, 6, 2, "Frenzy: damage X2")]
    [InlineData(9000, 0, 2, "Frenzy: damage X2")]
    public void Damage_rises_with_the_time_of_the_core_in_the_latest_notice(
        int secondsInNotice,
        int secondsSinceNotice,
        float expectedDamageRate,
        string expectedText
    )
    {
        // An older notice says 700 seconds. Only the next one must count.
        const int olderNotice = 700;
        client.Stage.PlunderBuffTimer(olderNotice);

        Network.OnCS_TERRITORY_ACK(
            null,
            new() { btBattle = (byte)KQ_GuildWarState.Plunder, iGenSecond = secondsInNotice }
        );
        client.Skip(secondsSinceNotice);
        client.Step(3);

        Assert.Equal(expectedDamageRate, client.Stage.a_fDR);
        Assert.Equal(expectedText, client.Panel.a_vPlunderBuff!.Text);
    }

    [Fact]
    public void The_plunder_panel_counts_down_until_the_core_is_back()
    {
        // The core is back in 75 seconds.
        client.Stage.AllyGuildCoreTimer(iSecond: -75);
        client.Stage.PlunderBuffTimer(iGenSecond: -75);
        client.Step();

        Assert.Equal(["01:15"], ShownTimes);

        // The countdown allocates no memory.
        Assert.Equal(0, client.BytesOfFrames());
    }

    [Fact]
    public void The_plunder_panel_shows_how_long_the_core_stands_and_when_the_guild_gets_its_next_point()
    {
        // The guild gets a point for each minute in which its core stands. Now these are 125 seconds, so the next
        // minute ends after 180.
        client.Stage.AllyGuildCoreTimer(iSecond: 125);
        client.Step();

        Assert.Equal(["02:05", "your core: point in 55s"], ShownTimes);
    }

    [Fact]
    public void Without_rules_from_the_service_the_plunder_panel_shows_only_what_it_knows()
    {
        Rules.Clear();

        client.Stage.AllyGuildCoreTimer(iSecond: 125);
        client.Step();

        // The time until the next point is unknown, and so is the rank of the guild.
        Assert.Equal(["02:05"], ShownTimes);
        Assert.Equal("-", client.Panel.GetPlunderLabel(guild_plunder_rank)!.Text);
    }

    [Fact]
    public void Defenders_get_points_for_hitting_an_intruder_and_for_killing_one_whom_they_have_hit()
    {
        const int killed = 1;
        const int killedBySomebodyElse = 2;
        const int hit = 3;
        const int unknown = 4;
        var stage = client.Stage;
        stage.EntryIntruder(killed);
        stage.EntryIntruder(killedBySomebodyElse);
        stage.EntryIntruder(hit);

        // The player hits two of the three intruders. One of these dies.
        stage.UpdateIntruder(killed, IntruderHIT: true, IntruderKILL: false);
        stage.UpdateIntruder(killed, IntruderHIT: true, IntruderKILL: true);
        stage.UpdateIntruder(killedBySomebodyElse, IntruderHIT: false, IntruderKILL: true);
        stage.UpdateIntruder(hit, IntruderHIT: true, IntruderKILL: false);
        stage.UpdateIntruder(unknown, IntruderHIT: true, IntruderKILL: true);

        // There are no points for an intruder whom the player has not hit, or who is unknown.
        const int pointsForKilled = PointsForHittingIntruder + PointsForKillingIntruder;
        Assert.Equal(pointsForKilled + PointsForHittingIntruder, stage.GetBattlePoint(isFinish: false));

        // The hero gets the points once, when the intruder leaves.
        stage.RemoveIntruder(killed);
        stage.RemoveIntruder(killed);
        Assert.Equal(pointsForKilled, client.Hero.a_lBattlePoint);
        Assert.Equal(PointsForHittingIntruder, stage.GetBattlePoint(isFinish: false));
    }

    [Fact]
    public void When_the_core_is_destroyed_defenders_see_it_and_their_points_are_reported()
    {
        const int intruder = 1;
        const int pointsBefore = 7;
        var stage = client.Stage;

        // The player already has seven points, and gets more for hitting an intruder.
        client.Hero.AddBattlePoint(pointsBefore);
        stage.EntryIntruder(intruder);
        stage.UpdateIntruder(intruder, IntruderHIT: true, IntruderKILL: false);

        DestroyCore();

        // X contains the points for the guild, and Y those of the player.
        Assert.Equal(new Vector2(0, pointsBefore + PointsForHittingIntruder), stage.a_vPlunderPointData);
        Assert.Equal(0, client.Hero.a_lBattlePoint);
        client.WaitForText("The core has fallen");
        client.Skip(3);
        Assert.True(client.Hides("text_key_plunder_banner_lost"));

        // Until they come back, intruders bring no more points.
        stage.UpdateIntruder(intruder, IntruderHIT: true, IntruderKILL: true);
        Assert.Equal(0, stage.GetBattlePoint(isFinish: false));
    }

    [Theory]
    [InlineData(true, PointsForDestroyingCore)]
    [InlineData(false, 0)]
    public void A_dead_attacker_gets_points_for_hitting_the_core_but_not_for_its_destruction(
        bool isAlive,
        int expectedPointsForGuild
    )
    {
        const int attackers = 1;
        var hero = client.Stage.a_vMainChar!;
        hero.a_vTeam = attackers;

        // The hero has hit the core.
        hero.a_isCrystalHit = true;
        hero.SetHP(isAlive ? 1 : 0);

        DestroyCore();

        // X contains the points for the guild, which are for the destruction. Y contains those of the player, which are
        // for hitting the core.
        Assert.Equal(new Vector2(expectedPointsForGuild, PointsForHittingCore), client.Stage.a_vPlunderPointData);
        Assert.False(hero.a_isCrystalHit);
    }

    /// <summary>The times about the core that the panel shows now.</summary>
    private IEnumerable<string> ShownTimes =>
        new[] { guild_core_enable, guild_core_disable, guild_core_alive_point_time }
            .Select(client.Panel.GetPlunderLabel)
            .Where(label => label!.Owner.Active)
            .Select(label => label!.Text);

    private static void DestroyCore() =>
        Network.OnCS_TERRITORYEND_ACK(Network.GetHost(GROUP_TYPE.GAME_ROOM), new CS_TERRITORYEND_ACK());
}
