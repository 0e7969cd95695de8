using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>Tests the generated campaign stages: every route, every pattern, champions and bosses.</summary>
public sealed class CampaignScenarios(ITestOutputHelper output)
{
    [Theory]
    [InlineData(0, 30100, 30200, 30900, 31000)]
    [InlineData(1, 40900, 40200, 40500, 40800)]
    [InlineData(2, 40600, 40700, 50600, 51200)]
    public void Auto_play_finds_its_way_to_the_end_of_the_stage(byte slot, params int[] stages)
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 70, slot: slot);
        foreach (int id in stages)
        {
            bool Shows(string name) => player.Stage.a_dicUNIT.Values.Any(unit => unit.Owner.Name == name);
            player.EnterStage(id).Fight(() => player.Stage.a_vGamePanel!.a_fTimer > 2.5f).Picture($"{id} 1", 0);
            var row = player.Stage.a_vStageDB!.a_vStageData!;
            if (Shows("gate"))
            {
                player.Fight(() => Shows("mark")).Picture($"{id} 2", 1.4f);
                player.Fight(() => !Shows("mark")).Picture($"{id} 3", 2);
            }

            if (row.a_vBossID[0] > 0)
                player.Fight(() => !player.Stage.CutscenePopupCheck()).Picture($"{id} 4", 2.2f);
            player.Fight(seconds: 120);
            output.WriteLine(
                $"{id} {row.a_strScenePath}: {player.Stage.a_vGamePanel!.a_fTimer:F0} s of {row.a_vTimeLimit[0]}"
            );
            Assert.False(
                player.Stage.a_vResultUI!.a_bDieUI || Shows("gate") || Shows("mark"),
                $"Stage {id} was not played to its end"
            );
            player.LeaveStage();
        }
    }

    [Fact]
    public void A_trail_of_arrows_leads_to_the_next_fight_from_anywhere_in_the_stage()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 70).EnterStage(30100);
        var hero = player.Stage.a_vMainChar!;
        var start = hero.Owner.Position;
        KQ_UnitBase? mark = null;
        player.Fight(() =>
            (mark = player.Stage.a_dicUNIT.Values.FirstOrDefault(unit => unit.Owner.Name == "mark")) != null
        );
        var goal = mark!.Owner.Position;
        var path = new NavPath();
        foreach (var strayed in (Vector3[])[start, start + new Vector3(3, 0, 2)])
        {
            hero.PickAutoTarget(strayed);
            hero.ResetPOS(strayed);
            player.Wait(1);
            player.Picture($"strayed {strayed.X:F0}", 0);
            var arrows = mark
                .Owner.FindAll<ParticleEmitter>()
                .Where(emitter => emitter is { Look: ParticleLook.Arrow, Colour.A: > 0.05f })
                .Select(emitter => emitter.Owner.Position)
                .ToList();
            Assert.InRange(arrows.Count, 4, 7);
            Assert.InRange(arrows.Min(arrow => Vector3.Distance(arrow, hero.Owner.Position)), 0, 2.5f);
            Assert.All(arrows, arrow => Assert.InRange(WayTo(goal, arrow), 1, WayTo(goal, hero.Owner.Position)));
        }

        // Monsters that the hero has met at the goal stay there when the hero walks back.
        hero.PickAutoTarget(goal);
        hero.ResetPOS(goal);
        player.WaitFor(() => player.Stage.a_dicUNIT.Values.Any(unit => unit is KQ_MonsterCtrl && !unit.IsDead()));
        Assert.False(Scenes.Find<EnemyTrail>()!.m_vGoal.Active);
        hero.PickAutoTarget(start);
        hero.ResetPOS(start);
        player.Wait(5);
        player.Picture("left behind", 0);
        Assert.Contains(Scenes.Find<EnemyTrail>()!.Owner.FindAll<ParticleEmitter>(), emitter =>
            emitter.Colour.A > 0.5f
        );

        float WayTo(Vector3 to, Vector3 from)
        {
            Assert.True(Navigation.TryFindPath(from, to, path) && path.Result == NavPathResult.Complete);
            var corners = path.Corners.ToArray();
            return corners.Zip(corners.Skip(1), Vector3.Distance).Sum();
        }
    }

    [Fact]
    public void New_enemies_appear_as_others_die_and_the_gate_opens_after_the_last_one()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 40).EnterStage(30100);
        List<KQ_MonsterCtrl> Standing() =>
            [.. player.Stage.a_dicUNIT.Values.OfType<KQ_MonsterCtrl>().Where(foe => !foe.IsDead())];
        player.WaitFor(() => Standing().Count == 2);
        var last = Standing()[0];
        player.Wait(9);
        Assert.Equal(2, Standing().Count);

        // The next monsters appear within a second, however quickly the hero kills the current ones.
        for (int rush = 0; Standing() is { Count: > 1 } foes; rush++)
        {
            Assert.InRange(rush, 0, 5);
            foes.Where(foe => foe != last).ToList().ForEach(foe => foe.Start(foe.OnDIE()));
            player.Wait(1);
        }

        Assert.Contains(player.Stage.a_dicUNIT.Values, unit => unit.Owner.Name == "gate");
        last.Start(last.OnDIE());
        player.WaitFor(() => player.Stage.a_dicUNIT.Values.Any(unit => unit.Owner.Name == "mark"));
    }

    [Fact]
    public void Monsters_can_be_pushed_off_a_ledge_and_go_home_when_the_hero_leaves_them()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero(level: 40).EnterStage(30100);
        List<KQ_MonsterCtrl> Monsters() => [.. player.Stage.a_dicUNIT.Values.OfType<KQ_MonsterCtrl>()];
        player.WaitFor(() => Monsters().Count == 2);
        var (hero, edge, victim, other) = (
            player.Stage.a_vMainChar!,
            Scenes.Find<KQ_ColliderObjCtrl>()!.Owner,
            Monsters()[0],
            Monsters()[1]
        );
        var home = other.Owner.Position;

        // Keep the victim within its leash range, because outside it would only try to walk home.
        victim.PickAutoTarget(edge.Position);
        victim.ResetPOS(edge.Position - edge.Forward * 0.3f);
        hero.PickAutoTarget(edge.Position - edge.Forward * 2);
        hero.ResetPOS(edge.Position - edge.Forward * 2);
        player.Fight(
            () =>
            {
                if (!victim.IsDead())
                    victim.SetHP(victim.a_iMaxHP);
                return victim.Owner.Position.Y < -1;
            },
            seconds: 20
        );

        player.Picture("fall", 0);
        Assert.True(victim.IsDead() && !hero.IsDead());

        // The other monster has followed the hero to the gate, and gives up when the hero moves further away.
        player.WaitFor(() => Vector3.Distance(other.Owner.Position, home) > 3);
        var beyond = edge.Position + new Vector3(-11, 0, -5);
        hero.PickAutoTarget(beyond);
        hero.ResetPOS(beyond);
        player.WaitFor(() => Vector3.Distance(other.Owner.Position, home) < 1.5f);
    }
}
