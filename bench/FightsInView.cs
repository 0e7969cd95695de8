using Orvane.Desktop;
using Orvane.Game;
using Orvane.Scenarios;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// What a player sees of fights by automatic play, looked at every half second: nine stages, a territory, and a
/// battlefield and a live raid for each class. Hardly ever may a foe who is near stand below the edge or under the
/// panel's buttons, a chief's head lie behind the bars, or mates hide the hero, and the camera must not wander for it.
/// </summary>
public sealed class FightsInView : Topic
{
    private const float Near = 8,
        BetweenLooks = 0.5f,
        SecondsOfAStage = 45,
        SecondsOfARaid = 60;

    private const int Battlefield = 10060100,
        Classes = 3;

    // Metres a second. What is slower is no motion, and what is faster a leap to another place.
    private const float Still = 0.5f,
        Leap = 30;

    // Of a point's colour, as the hero comes into the picture.
    private const float LeastChange = 0.08f;

    /// <summary>Each with the level of who comes there.</summary>
    private static readonly (int ID, int Level)[] Stages =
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

    private int looksWithFoes,
        looksWithUnseen,
        foes,
        unseenFoes,
        heads,
        unseenHeads,
        frames,
        turns;
    private float way;
    private Vector3 place,
        speed;

    public override void Run()
    {
        if (WindowSystem.UnavailableReason != null)
        {
            Report("needs a display", "try xvfb-run");
            return;
        }

        foreach (var (id, level) in Stages)
        {
            using var scenario = new Scenario();
            Watch(scenario.StartHero(level: level).EnterStage(id), SecondsOfAStage);
        }

        ReportFoes("stages");
        for (byte slot = 0; slot < Classes; slot++)
        {
            using var scenario = new Scenario(setup: new() { Timetable = true });
            scenario.AdvanceTo(11, 10);
            Watch(scenario.StartInTown("Ada", 23, slot).EnterStage(Battlefield), SecondsOfARaid);
        }

        ReportFoes("battlefields");
        Territory();
        ReportFoes("territory");
        var hidden = Enumerable.Range(0, Classes).SelectMany(Raid).ToList();
        ReportFoes("live raids");
        Report(
            "live raids: looks, and those in which mates hide 15 and 30 % of the hero",
            $"{hidden.Count, 6} {hidden.Count(share => share >= 0.15f), 6} {hidden.Count(share => share >= 0.3f), 6}"
        );
    }

    private void ReportFoes(string where)
    {
        float seconds = frames * Player.FightFrame;
        Report(
            $"{where}: looks with a foe in {Near} m, and those with one out of view",
            $"{looksWithFoes, 6} {looksWithUnseen, 6}"
        );
        Report($"{where}: foes in {Near} m, and those out of view", $"{foes, 6} {unseenFoes, 6}");
        Report(
            $"{where}: looks with a chief in {Near} m, and those with his head behind the bars",
            $"{heads, 6} {unseenHeads, 6}"
        );
        Report(
            $"{where}: the camera's metres a second beside the hero, and turns a minute",
            $"{way / seconds, 6:F2} {turns / seconds * 60, 6:F1}"
        );
        (looksWithFoes, looksWithUnseen, foes, unseenFoes, heads, unseenHeads, frames, turns, way) = (
            0,
            0,
            0,
            0,
            0,
            0,
            0,
            0,
            0
        );
    }

    private void Territory()
    {
        using var scenario = new Scenario(setup: new() { Residents = true, Timetable = true });
        var player = scenario.StartInTown("Ada", 70, prepare: (hero, _) =>
            Guilds.Admit(hero.Service, hero.Account, "Dawn Patrol")
        );
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        player.TapSideButton("territory");
        player.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        player.Idle().Tap("ready");
        player.Idle().Tap("byRating");
        player.Idle().Tap("startBattle");
        player.RunTo("stage_keep_1").Pass(2);
        Watch(player, SecondsOfARaid);
    }

    /// <summary>How much of the first one's hero his mates hide at each look.</summary>
    private List<float> Raid(int slot)
    {
        using var scenario = new Scenario();
        Player[] party =
        [
            .. ((string[])["Ada", "Bo", "Cy"]).Select(
                (name, i) => scenario.StartInTown(name, 35, (byte)((slot + i) % 3))
            ),
        ];
        Array.ForEach(party, member => member.GatherForRaid());
        foreach (var member in party)
        {
            member.WaitFor(
                () =>
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vDicCHARs.Count: 3 }
                    && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
                Player.FramesToAScene
            );
            member.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        }

        party[0].Client.MakeCurrent();
        using var window = new GameWindow("Orvane", (640, 360), hidden: true);

        // Without shadows, which would count as his.
        Quality.Level = 0;
        var shares = new List<float>();
        Watch(party[0], SecondsOfARaid, stage => shares.Add(HiddenByMates(stage, window)));
        return shares;
    }

    private void Watch(Player player, float seconds, Action<KQ_PlayUI>? look = null)
    {
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        for (float time = 0; time < seconds && !player.Stage.a_vResultUI.Exists(); time += BetweenLooks)
        {
            for (int frame = 0; frame < BetweenLooks / Player.FightFrame; frame++)
            {
                player.Step(1, Player.FightFrame);
                Follow(player.Stage);
            }

            LookForFoes(player.Stage);
            look?.Invoke(player.Stage);
        }
    }

    /// <summary>The camera's way beside the hero's own, and how often it turns back.</summary>
    private void Follow(KQ_PlayUI stage)
    {
        var next = stage.a_vCamera3D!.Owner.Position - stage.a_vMainChar!.Owner.Position;
        var moved = (next - place) / Player.FightFrame;
        place = next;
        if (moved.Length() > Leap)
            return;
        frames++;
        way += moved.Length() * Player.FightFrame;
        if (moved.Length() < Still)
            return;
        turns += Vector3.Dot(moved, speed) < 0 ? 1 : 0;
        speed = moved;
    }

    private void LookForFoes(KQ_PlayUI stage)
    {
        var (hero, camera) = (stage.a_vMainChar!, stage.a_vCamera3D!.Owner.Get<Camera>()!);
        var buttons = stage
            .a_vGameUIs!.FindAll<Button>()
            .Select(button => button.Owner.Get<Widget>()!.ScreenBounds)
            .ToList();
        var (near, hidden) = (0, 0);
        foreach (
            var foe in stage.GetUnitList<KQ_AnimatableUnit>(
                hero,
                KQ_RelationType.enemy,
                bCheckAttackable: true,
                bCheckAlive: true,
                bExceptRelationNone: true
            ) ?? []
        )
        {
            if (Vector3.Distance(foe.Owner.Position, hero.Owner.Position) > Near)
                continue;
            near++;
            var seen = camera.WorldToViewport(foe.Owner.Position + Vector3.UnitY * (foe.a_fHeight / 2));
            var point = Screen.FromViewport(new Vector2(seen.X, seen.Y));
            hidden +=
                seen.Z <= 0 || !Screen.Bounds.Contains(point) || buttons.Exists(button => button.Contains(point))
                    ? 1
                    : 0;
        }

        looksWithFoes += near > 0 ? 1 : 0;
        looksWithUnseen += hidden > 0 ? 1 : 0;
        foes += near;
        unseenFoes += hidden;
        if (
            stage.m_vCamera3D!.a_vGaugeTarget.OrNull() is not { } chief
            || chief.IsDead()
            || Vector3.Distance(chief.Owner.Position, hero.Owner.Position) > Near
        )
        {
            return;
        }
        heads++;
        var head = camera.WorldToViewport(chief.Owner.Position + Vector3.UnitY * chief.a_fHeight);
        unseenHeads += Screen.FromViewport(new Vector2(head.X, head.Y)).Y > LowestBar(stage.a_vGamePanel!) ? 1 : 0;
    }

    private static float LowestBar(KQ_GamePanelCtrl panel) =>
        panel
            .m_vUnitGaugeHPs!.Where(gauge => gauge.OrNull()?.Owner.ActiveInTree == true)
            .Select(gauge => gauge!.Owner.Get<Widget>()!.ScreenBounds.Min.Y)
            .Append(Screen.Bounds.Max.Y)
            .Min();

    /// <summary>
    /// Of the points that the hero changes in a picture without his mates, the share that he hardly changes with them.
    /// </summary>
    private static float HiddenByMates(KQ_PlayUI stage, GameWindow window)
    {
        var (hero, camera) = (stage.a_vMainChar!, stage.a_vCamera3D!.Owner.Get<Camera>()!);
        var mates = stage.a_vDicCHARs.Values.Where(mate => mate != hero).ToList();
        var among = Trace(hero, camera, window);
        var plates = mates
            .Select(mate => mate.a_vDynamicGaugeCtrl?.m_vDisplay.OrNull()?.Get<Widget>())
            .OfType<Widget>()
            .ToList();
        var alphas = plates.ConvertAll(plate => plate.Alpha);
        plates.ForEach(plate => plate.Alpha = 0);
        var alone = Without(mates, () => Trace(hero, camera, window));
        for (int i = 0; i < plates.Count; i++)
            plates[i].Alpha = alphas[i];
        int body = alone.Count(change => change > LeastChange);
        return body == 0
            ? 0
            : (float)alone.Where((change, i) => change > LeastChange && among[i] < change / 2).Count() / body;
    }

    private static float[] Trace(KQ_CharacterCtrl hero, Camera camera, GameWindow window)
    {
        using var with = window.Capture();
        using var without = Without([hero], window.Capture);
        var middle = camera.WorldToViewport(hero.Owner.Position + Vector3.UnitY * (hero.a_fHeight / 2));
        int half = (int)(hero.a_fHeight / (middle.Z * camera.HalfSizeAtOneMetre.Y) * Screen.Height / 2);
        var (x, y) = ((int)(middle.X * Screen.Width) - half, (int)((1 - middle.Y) * Screen.Height) - half);
        var changes = new float[half * half * 4];
        for (int i = 0; i < changes.Length; i++)
        {
            var (column, row) = (x + i % (half * 2), y + i / (half * 2));
            if (column >= 0 && column < Screen.Width && row >= 0 && row < Screen.Height)
                changes[i] = (with[column, row].ToVector() - without[column, row].ToVector()).Length();
        }

        return changes;
    }

    private static T Without<T>(IEnumerable<KQ_UnitBase> units, Func<T> look)
    {
        var views = units
            .SelectMany(unit => unit.Owner.FindAll<Renderer>())
            .Where(renderer => renderer.Enabled)
            .ToList();
        views.ForEach(renderer => renderer.Enabled = false);
        var seen = look();
        views.ForEach(renderer => renderer.Enabled = true);
        return seen;
    }
}
