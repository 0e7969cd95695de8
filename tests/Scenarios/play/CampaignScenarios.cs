using Xunit.Abstractions;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the generated stages of the campaign. They have several clearings with gates between them. Behind an open
/// gate, a mark shows the place of the next fight.
/// </summary>
public sealed class CampaignScenarios(ITestOutputHelper output) : IDisposable
{
    private const int StageWithGates = 30100;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterCtrl Hero => player.HeroInStage;

    private List<KQ_MonsterCtrl> LivingMonsters =>
        [.. player.Stage.a_dicUNIT.Values.OfType<KQ_MonsterCtrl>().Where(monster => !monster.IsDead())];

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(0, 30100, 30200, 30900, 31000)]
    [InlineData(1, 40900, 40200, 40500, 40800)]
    [InlineData(2, 40600, 40700, 50600, 51200)]
    public void Automatic_play_finds_its_way_to_the_end_of_the_stage(byte heroClass, params int[] stages)
    {
        player = scenario.StartHero(level: 70, slot: heroClass);
        foreach (int stage in stages)
        {
            player.EnterStage(stage);
            TakePicturesOfFight(stage);

            player.Fight(seconds: 120);

            Assert.True(player.HasWonStage, $"Stage {stage} is lost");

            // The last gate has opened, and no mark shows the way to another fight.
            Assert.Null(FindUnit("gate"));
            Assert.Null(FindUnit("mark"));
            var row = player.Stage.a_vStageDB!.a_vStageData!;
            float seconds = player.Stage.a_vGamePanel!.a_fTimer;
            output.WriteLine($"{stage} {row.a_strScenePath}: {seconds:F0} s of {row.a_vTimeLimit[0]}");
            player.LeaveStage();
        }
    }

    [Fact]
    public void A_trail_of_arrows_leads_to_the_next_fight_from_anywhere_in_the_stage()
    {
        player = scenario.StartHero(level: 70).EnterStage(StageWithGates);
        var start = Hero.Owner.Position;
        player.Fight(until: () => FindUnit("mark") != null);
        var mark = FindUnit("mark")!;

        // The first fight is won, and a mark shows the place of the next one. Look at the trail from two places.
        foreach (var position in (Vector3[])[start, start + new Vector3(3, 0, 2)])
        {
            MoveHeroTo(position);
            player.Wait(1);
            player.Picture($"strayed {position.X:F0}", afterSeconds: 0);

            // The trail begins near the hero, and each arrow is nearer to the mark.
            var arrows = mark
                .Owner.FindAll<ParticleEmitter>()
                .Where(emitter => emitter is { Look: ParticleLook.Arrow, Colour.A: > 0.05f })
                .Select(emitter => emitter.Owner.Position)
                .ToList();
            Assert.InRange(arrows.Count, 4, 7);
            Assert.InRange(arrows.Min(arrow => Vector3.Distance(arrow, Hero.Owner.Position)), 0, 2.5f);
            float wayOfHero = GetWalkingDistance(Hero.Owner.Position, mark.Owner.Position);
            Assert.All(arrows, arrow => Assert.InRange(GetWalkingDistance(arrow, mark.Owner.Position), 1, wayOfHero));
        }
    }

    [Fact]
    public void A_trail_leads_back_to_monsters_that_the_hero_has_left_behind()
    {
        player = scenario.StartHero(level: 70).EnterStage(StageWithGates);
        var start = Hero.Owner.Position;
        player.Fight(until: () => FindUnit("mark") != null);

        // Go on to the next fight. As long as the hero is near the monsters, no trail is necessary.
        MoveHeroTo(FindUnit("mark")!.Owner.Position);
        player.WaitFor(() => LivingMonsters.Count > 0);
        var trail = Scenes.Find<EnemyTrail>()!;
        Assert.False(trail.m_vGoal.Active);

        // Run away from the monsters. Now arrows show the way back.
        MoveHeroTo(start);
        player.Wait(5);

        player.Picture("left behind", afterSeconds: 0);
        Assert.Contains(trail.Owner.FindAll<ParticleEmitter>(), arrow => arrow.Colour.A > 0.5f);
    }

    [Fact]
    public void New_monsters_appear_as_others_die_and_the_gate_opens_after_the_last_one()
    {
        player = scenario.StartHero(level: 40).EnterStage(StageWithGates);
        player.WaitFor(() => LivingMonsters.Count == 2);
        var lastMonster = LivingMonsters[0];

        // No others come before one of these has died.
        player.Wait(9);
        Assert.Equal(2, LivingMonsters.Count);

        // Kill all except one again and again. The next ones appear within a second.
        int killedGroups = 0;
        while (LivingMonsters.Count > 1)
        {
            foreach (var monster in LivingMonsters.Where(monster => monster != lastMonster))
                monster.Start(monster.OnDIE());
            player.Wait(1);
            killedGroups++;
            Assert.InRange(killedGroups, 1, 6);
        }

        // The gate stays closed until the last monster dies. Then a mark shows the way.
        Assert.NotNull(FindUnit("gate"));
        lastMonster.Start(lastMonster.OnDIE());
        player.WaitFor(() => FindUnit("mark") != null);
    }

    [Fact]
    public void Monsters_can_be_pushed_off_a_ledge()
    {
        player = scenario.StartHero(level: 40).EnterStage(StageWithGates);
        player.WaitFor(() => LivingMonsters.Count == 2);
        var monster = LivingMonsters[0];
        var ledge = Scenes.Find<KQ_ColliderObjCtrl>()!.Owner;

        // The monster is at the edge, and the hero attacks from the other side. Make the edge the monster's home,
        // because otherwise it would only try to walk back.
        monster.PickAutoTarget(ledge.Position);
        monster.ResetPOS(ledge.Position - ledge.Forward * 0.3f);
        MoveHeroTo(ledge.Position - ledge.Forward * 2);
        player.Fight(
            until: () =>
            {
                // Only the fall can kill it.
                if (!monster.IsDead())
                    monster.SetHP(monster.a_iMaxHP);
                return monster.Owner.Position.Y < -1;
            },
            seconds: 20
        );

        player.Picture("fall", afterSeconds: 0);
        Assert.True(monster.IsDead());
        Assert.False(Hero.IsDead());
    }

    [Fact]
    public void Monsters_go_home_when_the_hero_runs_away()
    {
        player = scenario.StartHero(level: 40).EnterStage(StageWithGates);
        player.WaitFor(() => LivingMonsters.Count == 2);
        var monster = LivingMonsters[1];
        var home = monster.Owner.Position;
        var gate = Scenes.Find<KQ_ColliderObjCtrl>()!.Owner.Position;

        // The monster follows the hero to the gate.
        MoveHeroTo(gate);
        player.WaitFor(() => Vector3.Distance(monster.Owner.Position, home) > 3);

        // Now the hero is too far away, and the monster gives up.
        MoveHeroTo(gate + new Vector3(-11, 0, -5));

        player.WaitFor(() => Vector3.Distance(monster.Owner.Position, home) < 1.5f);
    }

    private KQ_UnitBase? FindUnit(string name) =>
        player.Stage.a_dicUNIT.Values.FirstOrDefault(unit => unit.Owner.Name == name);

    /// <summary>Moves the hero there at once. With automatic play, the hero also stays there.</summary>
    private void MoveHeroTo(Vector3 position)
    {
        Hero.PickAutoTarget(position);
        Hero.ResetPOS(position);
    }

    private static float GetWalkingDistance(Vector3 from, Vector3 to)
    {
        var path = new NavPath();
        Assert.True(Navigation.TryFindPath(from, to, path));
        Assert.Equal(NavPathResult.Complete, path.Result);
        var corners = path.Corners.ToArray();
        return corners.Zip(corners.Skip(1), Vector3.Distance).Sum();
    }

    /// <summary>Takes pictures of the start, of an open gate, of the place behind it, and of the boss.</summary>
    private void TakePicturesOfFight(int stage)
    {
        player.Fight(until: () => player.Stage.a_vGamePanel!.a_fTimer > 2.5f).Picture($"{stage} 1", afterSeconds: 0);
        if (FindUnit("gate") != null)
        {
            player.Fight(until: () => FindUnit("mark") != null).Picture($"{stage} 2", afterSeconds: 1.4f);
            player.Fight(until: () => FindUnit("mark") == null).Picture($"{stage} 3", afterSeconds: 2);
        }

        bool hasBoss = player.Stage.a_vStageDB!.a_vStageData!.a_vBossID[0] > 0;
        if (hasBoss)
            player.Fight(until: () => !player.Stage.CutscenePopupCheck()).Picture($"{stage} 4", afterSeconds: 2.2f);
    }
}
