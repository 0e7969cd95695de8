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

    /// <summary>
    /// Most stages have two fights with a gate between them. Each row below is a hero class and four stages. Together,
    /// these stages have all landscapes.
    /// </summary>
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

            // This was the last fight: no gate is closed, and no mark shows the way to another fight.
            Assert.Null(FindUnit("gate"));
            Assert.Null(FindUnit("mark"));
            WriteDuration(stage);
            player.LeaveStage();
        }
    }

    [Fact]
    public void A_trail_of_arrows_leads_to_the_next_fight_from_anywhere_in_the_stage()
    {
        player = scenario.StartHero(level: 70).EnterStage(StageWithGates);
        var start = Hero.Owner.Position;
        var besideStart = start + new Vector3(3, 0, 2);

        player.Fight(until: () => FindUnit("mark") != null);
        var mark = FindUnit("mark")!.Owner;

        foreach (var heroPosition in (Vector3[])[start, besideStart])
        {
            var arrows = StrayAndFindArrows(heroPosition, mark);

            // A few arrows are visible. The first one is near the hero, and all of them are between hero and mark.
            Assert.InRange(arrows.Count, 4, 7);
            Assert.InRange(arrows.Min(arrow => Vector3.Distance(arrow, Hero.Owner.Position)), 0, 2.5f);
            float distanceOfHero = GetWalkingDistance(Hero.Owner.Position, mark.Position);
            Assert.All(arrows, arrow => Assert.InRange(GetWalkingDistance(arrow, mark.Position), 1, distanceOfHero));
        }
    }

    [Fact]
    public void A_trail_leads_back_to_monsters_that_the_hero_has_left_behind()
    {
        player = scenario.StartHero(level: 70).EnterStage(StageWithGates);
        var start = Hero.Owner.Position;

        player.Fight(until: () => FindUnit("mark") != null);

        // Go there. As long as the hero is near the monsters, no trail is necessary.
        MoveHeroTo(FindUnit("mark")!.Owner.Position);
        player.WaitFor(() => LivingMonsters.Count > 0);
        var trail = Scenes.Find<EnemyTrail>()!.m_vGoal;
        Assert.False(trail.Active);

        // Run away from the monsters. Now arrows show the way back.
        MoveHeroTo(start);
        player.Wait(5);
        player.Picture("left behind", afterSeconds: 0);
        Assert.True(trail.Active);
        Assert.Contains(trail.FindAll<ParticleEmitter>(), arrow => arrow.Colour.A > 0.5f);
    }

    /// <summary>A fight begins with two monsters. The next ones wait until there is room for them.</summary>
    [Fact]
    public void More_monsters_wait_while_the_first_two_live_and_the_gate_opens_when_the_last_one_dies()
    {
        player = scenario.StartHero(level: 40).EnterStage(StageWithGates);
        player.WaitFor(() => LivingMonsters.Count == 2);
        var sparedMonster = LivingMonsters[0];

        // As long as both are alive, no others appear.
        player.Wait(9);
        Assert.Equal(2, LivingMonsters.Count);

        // When one of them dies, others come.
        Kill(LivingMonsters[1]);
        player.WaitFor(() => LivingMonsters.Count > 2);

        // As long as one monster is alive, the gate stays closed.
        KillAllExcept(sparedMonster);
        Assert.NotNull(FindUnit("gate"));

        // When the last one dies, the gate opens, and a mark shows the way.
        Kill(sparedMonster);
        player.WaitFor(() => FindUnit("mark") != null);
    }

    [Fact]
    public void Monsters_can_be_pushed_off_a_ledge()
    {
        player = scenario.StartHero(level: 40).EnterStage(StageWithGates);
        player.WaitFor(() => LivingMonsters.Count == 2);
        var monster = LivingMonsters[0];

        // The monster stands at the edge, and stays because its home is there. The hero attacks it from the safe side,
        // so each hit pushes it outwards.
        var ledge = Scenes.Find<KQ_ColliderObjCtrl>()!.Owner;
        var edge = ledge.Position - ledge.Forward * 0.3f;
        var safeSide = ledge.Position - ledge.Forward * 2;
        MoveTo(edge, monster, home: ledge.Position);
        MoveHeroTo(safeSide);
        player.Fight(until: IsMonsterBelowLedge, seconds: 20);

        player.Picture("fall", afterSeconds: 0);
        Assert.True(monster.IsDead());
        Assert.False(Hero.IsDead());

        bool IsMonsterBelowLedge()
        {
            // Restore the monster's health after each hit, so that only the fall can kill it.
            if (!monster.IsDead())
                monster.SetHP(monster.a_iMaxHP);
            return monster.Owner.Position.Y < -1;
        }
    }

    [Fact]
    public void Monsters_go_home_when_the_hero_runs_away()
    {
        player = scenario.StartHero(level: 40).EnterStage(StageWithGates);
        player.WaitFor(() => LivingMonsters.Count == 2);
        var monster = LivingMonsters[1];
        var home = monster.Owner.Position;

        // The monster sees the hero at the ledge, and comes nearer.
        var ledge = Scenes.Find<KQ_ColliderObjCtrl>()!.Owner.Position;
        MoveHeroTo(ledge);
        player.WaitFor(() => DistanceFromHome() > 3);

        // Now the hero is too far away, and the monster gives up.
        var farAway = ledge + new Vector3(-11, 0, -5);
        MoveHeroTo(farAway);
        player.WaitFor(() => DistanceFromHome() < 1.5f);

        float DistanceFromHome() => Vector3.Distance(monster.Owner.Position, home);
    }

    /// <summary>Arrows fly past an obstacle, but the hero's attacks don't reach behind it.</summary>
    [Fact]
    public void An_archer_behind_a_statue_comes_round_to_the_hero()
    {
        const int StageWithStatue = 10800;
        var behindStatue = new Vector3(-11, 0, 8);
        var beforeStatue = new Vector3(-4.5f, 0, 11);
        player = scenario.StartHero(level: 20).StopAutoPlay().EnterStage(StageWithStatue);
        player.WaitFor(() => FindUnit("goblin_archer") != null);
        var archer = (KQ_MonsterCtrl)FindUnit("goblin_archer")!;
        KillAllExcept(archer);
        MoveTo(behindStatue, archer, home: behindStatue);
        MoveHeroTo(beforeStatue);
        Assert.True(Navigation.IsBlocked(beforeStatue, behindStatue, out _));

        player.WaitInFight(() => Vector3.Distance(archer.Owner.Position, Hero.Owner.Position) < 2, seconds: 30);
    }

    private static void Kill(KQ_MonsterCtrl monster) => monster.Start(monster.OnDIE());

    /// <summary>Kills all monsters except one, and those that replace them, until no more come.</summary>
    private void KillAllExcept(KQ_MonsterCtrl sparedMonster)
    {
        int killedGroups = 0;
        while (LivingMonsters.Count > 1)
        {
            // Others may come within a second.
            LivingMonsters.FindAll(monster => monster != sparedMonster).ForEach(Kill);
            player.Wait(1);
            killedGroups++;
            Assert.True(killedGroups <= 6, "Monsters never stop coming.");
        }
    }

    private KQ_UnitBase? FindUnit(string name) =>
        player.Stage.a_dicUNIT.Values.FirstOrDefault(unit => unit.Owner.Name == name);

    /// <summary>Moves the hero there at once. With automatic play, the hero also stays there.</summary>
    private void MoveHeroTo(Vector3 position) => MoveTo(position, Hero, home: position);

    /// <summary>Moves a unit at once. When it has no enemy, it walks to its home.</summary>
    private static void MoveTo(Vector3 position, KQ_AnimatableUnit unit, Vector3 home)
    {
        unit.PickAutoTarget(home);
        unit.ResetPOS(position);
    }

    /// <summary>Moves the hero there, and returns the positions of the arrows that then lead to the mark.</summary>
    private List<Vector3> StrayAndFindArrows(Vector3 heroPosition, SceneObject mark)
    {
        MoveHeroTo(heroPosition);
        player.Wait(1);
        player.Picture($"strayed {heroPosition.X:F0}", afterSeconds: 0);
        return FindArrows(mark);
    }

    /// <summary>Returns the positions of the visible arrows that lead to a mark.</summary>
    private static List<Vector3> FindArrows(SceneObject mark) =>
        [
            .. mark.FindAll<ParticleEmitter>()
                .Where(emitter => emitter is { Look: ParticleLook.Arrow, Colour.A: > 0.05f })
                .Select(emitter => emitter.Owner.Position),
        ];

    private static float GetWalkingDistance(Vector3 from, Vector3 to)
    {
        var path = new NavPath();
        Assert.True(Navigation.TryFindPath(from, to, path));
        Assert.Equal(NavPathResult.Complete, path.Result);
        var corners = path.Corners.ToArray();
        return corners.Zip(corners.Skip(1), Vector3.Distance).Sum();
    }

    private void WriteDuration(int stage)
    {
        var row = player.Stage.a_vStageDB!.a_vStageData!;
        float seconds = player.Stage.a_vGamePanel!.a_fTimer;
        output.WriteLine($"{stage} {row.a_strScenePath}: {seconds:F0} s of {row.a_vTimeLimit[0]}");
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
