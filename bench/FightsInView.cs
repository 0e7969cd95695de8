using Orvane.Desktop;
using Orvane.Game;
using Orvane.Scenarios;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// What players see of fights that are played automatically. Twice a second, this counts enemies near the hero that are
/// outside the picture or behind buttons, bosses whose heads are behind the health bars, and parts of the hero that
/// other heroes hide. All of that should be rare. If it isn't, change the distance or the angle of the camera.
/// <para>Watches nine stages, a territory battle, and a battlefield and a live raid for each class.</para>
/// </summary>
public sealed class FightsInView : Topic
{
    // Enemies within this distance matter, in metres.
    private const float NearDistance = 8;

    private const float SecondsBetweenChecks = 0.5f;
    private const float SecondsPerStage = 45;
    private const float SecondsPerRaid = 60;

    private const int ClassCount = 3;

    // If hiding the hero changes the colour of a pixel by less than this, the pixel does not belong to the hero.
    private const float MinColourChange = 0.08f;

    // The stages, and the level that players usually have there.
    private static readonly (int Id, int Level)[] Stages =
    [
        (10400, 5),
        (10600, 7),
        (21200, 25),
        (30700, 32),
        (50200, 49),
        (60900, 55),
        (90400, 64),
        (110700, 73),
        (151000, 88),
    ];

    private Totals totals = new();

    public override bool NeedsDisplay => true;

    /// <summary>Watches fights of all modes, and prints the results of each mode.</summary>
    public override void Run()
    {
        WatchStages();
        ReportTotals("stages");
        WatchBattlefields();
        ReportTotals("battlefields");
        WatchTerritory();
        ReportTotals("territory");
        var hiddenShares = Enumerable.Range(0, ClassCount).SelectMany(WatchRaid).ToList();
        ReportTotals("live raids");
        Report(
            "live raids: checks, and those in which teammates hide 15 and 30 % of the hero",
            $"{hiddenShares.Count, 6} {hiddenShares.Count(share => share >= 0.15f), 6} "
                + $"{hiddenShares.Count(share => share >= 0.3f), 6}"
        );
    }

    /// <summary>Prints the results since the last report, and begins to count again.</summary>
    private void ReportTotals(string where)
    {
        Report(
            $"{where}: checks with an enemy within {NearDistance} m, and with a hidden one",
            $"{totals.ChecksWithEnemies, 6} {totals.ChecksWithHiddenEnemies, 6}"
        );
        Report(
            $"{where}: enemies within {NearDistance} m, and hidden ones",
            $"{totals.Enemies, 6} {totals.HiddenEnemies, 6}"
        );
        Report(
            $"{where}: checks with a boss within {NearDistance} m, and with a hidden head",
            $"{totals.ChecksWithBoss, 6} {totals.HiddenBossHeads, 6}"
        );
        totals = new Totals();
    }

    private void WatchStages()
    {
        foreach (var (id, level) in Stages)
        {
            using var scenario = new Scenario();
            WatchFight(scenario.StartHero(level: level).EnterStage(id), SecondsPerStage);
        }
    }

    private void WatchBattlefields()
    {
        for (byte slot = 0; slot < ClassCount; slot++)
        {
            using var scenario = new Scenario(setup: new() { Timetable = true });
            scenario.AdvanceClockTo(11, 10);
            WatchFight(scenario.StartInTown("Ada", level: 23, slot).EnterStage(StageIds.Battlefield), SecondsPerRaid);
        }
    }

    /// <summary>Joins a guild, and attacks a territory from the guild screen.</summary>
    private void WatchTerritory()
    {
        using var scenario = new Scenario(setup: new() { Residents = true, Timetable = true });
        var player = scenario.StartInTown("Ada", level: 70, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn Patrol")
        );
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        player.TapSideButton("territory");
        player.WaitForScene(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        player.WaitUntilIdle().Tap("ready");
        player.WaitUntilIdle().Tap("byRating");
        player.WaitUntilIdle().Tap("startBattle");
        player.WaitForScene("stage_keep_1").Wait(2);
        WatchFight(player, SecondsPerRaid);
    }

    /// <summary>
    /// Plays a live raid with three players. Returns for each check which share of the first player's hero is hidden by
    /// the other heroes.
    /// </summary>
    /// <param name="slot">The hero slot of the first player, which decides the class.</param>
    private List<float> WatchRaid(int slot)
    {
        using var scenario = new Scenario();
        string[] names = ["Ada", "Bo", "Cy"];
        Player[] party =
        [
            .. names.Select((name, i) => scenario.StartInTown(name, level: 45, (byte)((slot + i) % ClassCount))),
        ];
        foreach (var member in party)
            member.EnterRaidHall();

        foreach (var member in party)
        {
            member.WaitFor(HasRaidStarted, Player.FramesToAScene);
            member.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        }

        party[0].Client.MakeCurrent();
        using var window = new GameWindow("Orvane", (640, 360), hidden: true);

        // The lowest quality has no shadows, which would count as a part of the hero.
        Quality.Level = 0;
        var hiddenShares = new List<float>();
        WatchFight(party[0], SecondsPerRaid, stage => hiddenShares.Add(MeasureHiddenShare(stage, window)));
        return hiddenShares;
    }

    private static bool HasRaidStarted() =>
        KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vDicCHARs.Count: 3 } && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0;

    /// <summary>
    /// Lets a hero fight automatically until the time is over or the stage ends, and counts what is visible.
    /// </summary>
    /// <param name="player">The player, whose hero is in the stage.</param>
    /// <param name="seconds">The longest duration.</param>
    /// <param name="onCheck">Called at each check. Null if nothing else is measured.</param>
    private void WatchFight(Player player, float seconds, Action<KQ_PlayUI>? onCheck = null)
    {
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        for (float time = 0; time < seconds && !player.Stage.a_vResultUI.Exists(); time += SecondsBetweenChecks)
        {
            player.Step((int)MathF.Round(SecondsBetweenChecks / Player.FightFrameSeconds), Player.FightFrameSeconds);
            CheckEnemies(player.Stage);
            CheckBoss(player.Stage);
            onCheck?.Invoke(player.Stage);
        }
    }

    /// <summary>Counts enemies near the hero, and those of them that the player cannot see.</summary>
    private void CheckEnemies(KQ_PlayUI stage)
    {
        var hero = stage.a_vMainChar!;
        var camera = GetCamera(stage);
        var buttons = stage
            .a_vGameUIs!.FindAll<Button>()
            .Select(button => button.Owner.Get<Widget>()!.ScreenBounds)
            .ToList();
        var enemies = stage.GetUnitList<KQ_AnimatableUnit>(
            hero,
            KQ_RelationType.enemy,
            bCheckAttackable: true,
            bCheckAlive: true,
            bExceptRelationNone: true
        );
        var nearEnemies = (enemies ?? []).Where(enemy => IsNear(enemy, hero)).ToList();
        int hiddenCount = nearEnemies.Count(IsHidden);

        totals.Enemies += nearEnemies.Count;
        totals.HiddenEnemies += hiddenCount;
        if (nearEnemies.Count > 0)
            totals.ChecksWithEnemies++;

        if (hiddenCount > 0)
            totals.ChecksWithHiddenEnemies++;

        bool IsHidden(KQ_AnimatableUnit enemy)
        {
            var middle = enemy.Owner.Position + Vector3.UnitY * (enemy.a_fHeight / 2);
            var viewportPoint = camera.WorldToViewport(middle);
            var point = Screen.FromViewport(new Vector2(viewportPoint.X, viewportPoint.Y));
            bool isInPicture = viewportPoint.Z > 0 && Screen.Bounds.Contains(point);
            return !isInPicture || buttons.Exists(button => button.Contains(point));
        }
    }

    /// <summary>Counts whether a boss is near the hero, and whether its head is behind the health bars.</summary>
    private void CheckBoss(KQ_PlayUI stage)
    {
        var boss = stage.a_dicUNIT.Values.FirstOrDefault(unit => unit.a_vSpawnData?.a_eSquad == KQ_Squad.Boss);
        if (boss == null || boss.IsDead() || !IsNear(boss, stage.a_vMainChar!))
            return;

        totals.ChecksWithBoss++;
        var head = GetCamera(stage).WorldToViewport(boss.Owner.Position + Vector3.UnitY * boss.a_fHeight);
        float headHeight = Screen.FromViewport(new Vector2(head.X, head.Y)).Y;
        if (headHeight > FindLowestBar(stage.a_vGamePanel!))
            totals.HiddenBossHeads++;
    }

    private static bool IsNear(KQ_UnitBase unit, KQ_UnitBase hero) =>
        Vector3.Distance(unit.Owner.Position, hero.Owner.Position) <= NearDistance;

    private static Camera GetCamera(KQ_PlayUI stage) => stage.a_vCamera3D!.Owner.Get<Camera>()!;

    /// <summary>Returns the lower edge of the lowest health bar at the top of the window.</summary>
    private static float FindLowestBar(KQ_GamePanelCtrl panel) =>
        panel
            .m_vUnitGaugeHPs!.Where(gauge => gauge.OrNull()?.Owner.ActiveInTree == true)
            .Select(gauge => gauge!.Owner.Get<Widget>()!.ScreenBounds.Min.Y)
            .Append(Screen.Bounds.Max.Y)
            .Min();

    /// <summary>
    /// Returns which share of the hero is hidden by other heroes, from 0 to 1. Compares pictures with and without the
    /// other heroes: a pixel of the hero counts as hidden if the hero hardly changes it while the others are there.
    /// </summary>
    private static float MeasureHiddenShare(KQ_PlayUI stage, GameWindow window)
    {
        var hero = stage.a_vMainChar!;
        var camera = GetCamera(stage);
        var others = stage.a_vDicCHARs.Values.Where(other => other != hero).ToList();
        float[] changesWithOthers = MeasurePixelChanges(hero, camera, window);

        // The names and health bars above the other heroes disappear together with them.
        var namePlates = others
            .Select(other => other.a_vDynamicGaugeCtrl?.m_vDisplay.OrNull()?.Get<Widget>())
            .OfType<Widget>()
            .ToList();
        var alphas = namePlates.ConvertAll(plate => plate.Alpha);
        namePlates.ForEach(plate => plate.Alpha = 0);
        float[] changesAlone = RunWithoutUnits(others, () => MeasurePixelChanges(hero, camera, window));
        for (int i = 0; i < namePlates.Count; i++)
            namePlates[i].Alpha = alphas[i];

        int heroPixels = 0;
        int hiddenPixels = 0;
        for (int i = 0; i < changesAlone.Length; i++)
        {
            if (changesAlone[i] <= MinColourChange)
                continue;

            heroPixels++;
            if (changesWithOthers[i] < changesAlone[i] / 2)
                hiddenPixels++;
        }

        return heroPixels == 0 ? 0 : (float)hiddenPixels / heroPixels;
    }

    /// <summary>
    /// Returns how much the colour of each pixel changes when the hero is hidden. The pixels are those of a square
    /// around the hero, which is as high as the hero.
    /// </summary>
    private static float[] MeasurePixelChanges(KQ_CharacterCtrl hero, Camera camera, GameWindow window)
    {
        using var pictureWithHero = window.Capture();
        using var pictureWithoutHero = RunWithoutUnits([hero], window.Capture);
        var middle = camera.WorldToViewport(hero.Owner.Position + Vector3.UnitY * (hero.a_fHeight / 2));
        float heightInScreens = hero.a_fHeight / (middle.Z * camera.HalfSizeAtOneMetre.Y);
        int halfSize = (int)(heightInScreens * Screen.Height / 2);
        int left = (int)(middle.X * Screen.Width) - halfSize;
        int top = (int)((1 - middle.Y) * Screen.Height) - halfSize;
        var changes = new float[halfSize * halfSize * 4];
        for (int i = 0; i < changes.Length; i++)
        {
            int x = left + i % (halfSize * 2);
            int y = top + i / (halfSize * 2);
            bool isInPicture = x >= 0 && x < Screen.Width && y >= 0 && y < Screen.Height;
            if (isInPicture)
                changes[i] = (pictureWithHero[x, y].ToVector() - pictureWithoutHero[x, y].ToVector()).Length();
        }

        return changes;
    }

    /// <summary>Makes units invisible while a function runs.</summary>
    private static T RunWithoutUnits<T>(IEnumerable<KQ_UnitBase> units, Func<T> function)
    {
        var renderers = units
            .SelectMany(unit => unit.Owner.FindAll<Renderer>())
            .Where(renderer => renderer.Enabled)
            .ToList();
        renderers.ForEach(renderer => renderer.Enabled = false);
        var result = function();
        renderers.ForEach(renderer => renderer.Enabled = true);
        return result;
    }

    /// <summary>What was counted since the last report.</summary>
    private sealed class Totals
    {
        public int Enemies;
        public int HiddenEnemies;

        // Checks at which at least one enemy was near, and those at which one of them was hidden.
        public int ChecksWithEnemies;
        public int ChecksWithHiddenEnemies;
        public int ChecksWithBoss;
        public int HiddenBossHeads;
    }
}
