using static Orvane.Game.KQ_GamePanelCtrl.KQ_PlunderLabel;

namespace Orvane.Game.Tests;

public sealed class PlunderStageTests : IDisposable
{
    private readonly StageClient client = new(KQ_StageType.plunder, "btRevival=1", () =>
    {
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        foreach (
            var (value, amount) in new[]
            {
                (6, 100),
                (23, 5),
                (24, 2),
                (25, 5),
                (27, 300),
                (28, 600),
                (29, 1.5f),
                (30, 2),
                (33, 60),
            }
        )
        {
            Values[(KQ_GuildTerritoryBasicType)value] = amount;
        }
    });

    private static Dictionary<KQ_GuildTerritoryBasicType, float> Values => KQ_GuildChartDataMgr.m_dicTerritoryBasicDATA;

    private static KQ_NetworkCtrl Network => KQ_ResMGR.a_inst.a_vNetworkCtrl;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(-3, 1, 1, "Core respawns in 1s")]
    [InlineData(-3, 4, 1, "")]
    [InlineData(295, 2, 1, "")]
    [InlineData(295, 6, 1.5f, "Fury: damage X1.5")]
    [InlineData(595, 2, 1.5f, "Fury: damage X1.5")]
    [InlineData(595, 6, 2, "Frenzy: damage X2")]
    [InlineData(9000, 0, 2, "Frenzy: damage X2")]
    public void Each_plunder_notice_restarts_the_fury_timer_from_its_seconds(
        int stood,
        int wait,
        float rate,
        string line
    )
    {
        client.Stage.PlunderBuffTimer(700);
        Network.OnCS_TERRITORY_ACK(null, new() { btBattle = 2, iGenSecond = stood });
        client.Skip(wait);
        client.Step(3);
        Assert.Equal((rate, line), (client.Stage.a_fDR, client.Panel.a_vPlunderBuff!.Text));
    }

    [Fact]
    public void The_plunder_panel_counts_down_to_the_core_respawn_and_then_counts_up()
    {
        client.Stage.AllyGuildCoreTimer(-75);
        client.Stage.PlunderBuffTimer(-75);
        client.Step();
        Assert.Equal(["01:15"], Shown());
        Assert.Equal(0, client.BytesOfFrames());

        client.Stage.AllyGuildCoreTimer(125);
        client.Step();
        Assert.Equal(["02:05", "your core: point in 55s"], Shown());
        Values.Clear();
        client.Skip(1);
        Assert.Equal(["02:06"], Shown());
        Assert.Equal("-", client.Panel.GetPlunderLabel(guild_plunder_rank)!.Text);

        IEnumerable<string> Shown() =>
            new[] { guild_core_enable, guild_core_disable, guild_core_alive_point_time }
                .Select(client.Panel.GetPlunderLabel)
                .Where(label => label!.Owner.Active)
                .Select(label => label!.Text);
    }

    [Fact]
    public void Defenders_score_once_per_intruder_until_the_core_is_destroyed()
    {
        var stage = client.Stage;
        Array.ForEach([1, 2, 3], id => stage.EntryIntruder(id));
        stage.UpdateIntruder(1, true, false);
        stage.UpdateIntruder(1, true, true);
        stage.UpdateIntruder(2, false, true);
        stage.UpdateIntruder(3, true, false);
        stage.UpdateIntruder(4, true, true);
        stage.RemoveIntruder(1);
        stage.RemoveIntruder(1);
        Assert.Equal((7, 2), (client.Hero.a_lBattlePoint, stage.GetBattlePoint(false)));

        Network.OnCS_TERRITORYEND_ACK(Network.GetHost(GROUP_TYPE.GAME_ROOM), new());
        stage.UpdateIntruder(3, true, true);
        Assert.Equal(
            (new Vector2(0, 9), 0, 0),
            (stage.a_vPlunderPointData, client.Hero.a_lBattlePoint, stage.GetBattlePoint(false))
        );
        client.WaitForText("The core has fallen");
        client.Skip(3);
        Assert.True(client.Hides("text_key_plunder_banner_lost"));
    }

    [Theory]
    [InlineData(false, 100)]
    [InlineData(true, 0)]
    public void A_dead_attacker_gets_points_for_hitting_the_core_but_not_for_destroying_it(bool dead, int points)
    {
        var hero = client.Stage.a_vMainChar!;
        (hero.a_vTeam, hero.a_isCrystalHit) = (1, true);
        hero.SetHP(dead ? 0 : 1);
        Network.OnCS_TERRITORYEND_ACK(Network.GetHost(GROUP_TYPE.GAME_ROOM), new());
        Assert.Equal((new Vector2(points, 5), false), (client.Stage.a_vPlunderPointData, hero.a_isCrystalHit));
    }
}
