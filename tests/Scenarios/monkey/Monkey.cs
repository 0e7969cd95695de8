namespace Orvane.Scenarios;

/// <summary>Plays one player at random, and prefers controls that it has seldom used.</summary>
public sealed partial class Monkey
{
    /// <summary>The longest frame time that the game can get, in seconds.</summary>
    private const float Frame = 0.1f;

    private static readonly Key[] Keys = [.. Enum.GetValues<Key>().Except([Key.None, Key.Shift, Key.Control])];
    private static readonly Key[] SteeringKeys =
    [
        Key.Enter,
        Key.Enter,
        Key.Tab,
        Key.Space,
        Key.Left,
        Key.Right,
        Key.Up,
        Key.Down,
    ];
    private static readonly (int Width, int Height)[] Windows =
    [
        (1280, 720),
        (1024, 768),
        (2520, 1080),
        (640, 360),
        (720, 1280),
        (1, 1),
    ];

    private static readonly string[] Words =
    [
        "Aldric",
        "Brenna",
        "Ember Pact",
        "Monkeys",
        "Hello there",
        "달빛 기사",
        "1",
        "3",
        "25",
        "0",
        "-1",
        "99999999999",
        " ",
        "[ff0000]{0}%s&x=\"'\\",
        "😀",
        new('W', 300),
    ];

    private readonly MonkeyRun run;
    private readonly Dictionary<string, int> uses = [];
    private readonly (int Weight, Action Act)[] acts;
    private readonly Queue<Mishap> mishaps = [];
    private DateTime? week;

    public Monkey(MonkeyRun run, string nickname)
    {
        (this.run, Nickname) = (run, nickname);
        Player = Prepare(run.Scenario.Start(nickname));
        acts =
        [
            (700, UseControl),
            (25, TapAnywhere),
            (25, Drag),
            (35, () => Press(run.OneOf(SteeringKeys))),
            (30, () => Press(run.OneOf(Keys))),
            (20, () => Press(Key.Escape)),
            (25, Linger),
            (8, Resize),
            (6, JumpClock),
            (6, DropSession),
            (run.MeetsManyFaults ? 130 : 22, PlanMishaps),
            (2, LookAway),
            (1, AnnounceMaintenance),
            (3, CloseGame),
            (1, KillGame),
            (25, WriteWhileCalled),
            (6, BeCalled),
        ];
    }

    public string Nickname { get; }

    public Player Player { get; private set; }

    /// <summary>True if the monkey has chosen another account at the sign-in.</summary>
    public bool IsSomebodyElse => Player.Account.a_lSerialNO is not 0 and var serial && serial != Serial;

    public long Serial { get; set; }

    private Random Dice => run.Dice;

    private static KQ_UIBase? Screen => KQ_UIBase.a_vCurrentUI;

    public void TakeStep()
    {
        Player.Client.MakeCurrent();
        if (Screen is KQ_PlayUI && run.Sometimes(0.01))
        {
            CloseGame();
        }
        else if (Screen is KQ_PlayUI && run.Sometimes(0.005))
        {
            KillGame();
        }
        else if (
            Screen is KQ_PlayUI { a_bGameStarted: true } stage
            && !stage.a_vResultUI.Exists()
            && KQ_UIBase.a_bCanPlay
            && run.Sometimes(0.3)
        )
        {
            Fight();
        }
        else if (Screen is KQ_PlayUI { a_bGameStarted: true, a_bUseNET: true } && run.Sometimes(0.05))
        {
            LookAway();
        }
        else if (Ui.Current.IsTyping && run.Sometimes(0.5))
        {
            (ChatLine != null && run.Sometimes(0.5) ? WriteWhileCalled : (Action)Type)();
        }
        else
        {
            Draw(acts, act => act.Weight).Act();
        }

        // Sometimes the next step comes before the game has reacted to this one.
        if (run.Sometimes(0.85))
            AwaitControls();
        NoteWhatShows();
        if (Player.Client.WantsToQuit)
        {
            StartAgain();
        }
        else if (
            run.Sometimes(0.01)
            && Screen is not (null or KQ_PlayUI or KQ_LoginUI)
            && IsSignedIn
            && IsIdle
            && Player.Account.a_bDBSync
        )
        {
            CheckAccount();
        }
    }

    public Mishap FateOf(string call)
    {
        run.Reach.Note(Reach.Calls, call);

        // Most changes begin with the same call, which would otherwise get nearly every fault.
        if (mishaps.Count == 0 || (call == nameof(KQ_API.kq_begin_update) && run.Sometimes(0.8)))
            return Mishap.None;
        run.Trail.Add($"      {call}: {mishaps.Peek()}");
        return mishaps.Dequeue();
    }

    private bool IsSignedIn =>
        Player.ScenesSeen.LastOrDefault(scene => !scene.StartsWith("ui_scene_load", StringComparison.Ordinal))
            is not (null or KQ_ResMGR.StartScene or KQ_ResMGR.LoginScene or "ui_scene_patch");

    private bool IsIdle =>
        !KQ_ResMGR.a_inst.a_bIsSwitching && !Player.Account.m_bAPIProcess && KQ_APICtrl.a_eAPI == KQ_API.count;

    private bool IsBusy =>
        KQ_ResMGR.a_inst.a_bIsSwitching || (!IsIdle && Player.Account.m_eSTEP != KQ_AccountCtrl.STEP.Wait);

    private Player Prepare(Player player)
    {
        Time.DeviceNow = run.Scenario.Service.Now;
        LocalRandom.Seed(Dice.Next());
        KQ_Util.RandomSeed(Dice.Next());
        Scenes.Loaded += () => run.Reach.Note(Reach.Screens, Scenes.Current);
        player.Feed.ReactionSeconds = run.ReactionSeconds;
        return player;
    }

    private T Draw<T>(IReadOnlyList<T> choices, Func<T, double> weightOf)
    {
        double[] weights = [.. choices.Select(weightOf)];
        double left = Dice.NextDouble() * weights.Sum();
        return choices[Math.Max(0, Array.FindIndex(weights, weight => (left -= weight) < 0))];
    }

    private void Note(string step) =>
        run.Trail.Add($"{run.Scenario.Service.Now:ddd HH:mm:ss} {Nickname} in {Scenes.Current}: {step}");

    private void Wait(float seconds) => Player.Step((int)MathF.Ceiling(seconds / Frame), Frame);

    /// <summary>Waits until the game is idle or shows controls, as a player would.</summary>
    private void AwaitControls()
    {
        Wait(2 * Frame);
        for (int frame = 0; frame < 40 && (IsBusy || Controls().Count == 0); frame++)
            Wait(Frame);
    }

    private void UseControl()
    {
        var controls = Controls();
        if (controls.Count == 0)
        {
            Linger();
            return;
        }

        var alike = controls.CountBy(control => control.Name).ToDictionary();
        var chosen = Draw(controls, control =>
            (control.LastNames.Any(likes.Contains) ? 6 : control.Appeal / Math.Pow(1 + Uses(control), 1.5))
            / Math.Sqrt(alike[control.Name])
        );
        uses[chosen.Name] = Uses(chosen) + 1;
        if (run.Sometimes(0.03))
        {
            Note($"right click on {chosen}");
            Player.Feed.RightClick(chosen.Point);
            Wait(Frame);
        }
        else
        {
            Tap(chosen, times: run.Sometimes(0.05) ? 2 : 1);
        }
    }

    private int Uses(Control control) => uses.GetValueOrDefault(control.Name);

    private void Tap(Control control, int times = 1)
    {
        Note($"tap {control}{(times > 1 ? " twice" : "")}");
        for (int i = 0; i < times; i++)
            TapAt(control.Point);
    }

    private void TapAt(Vector2 point)
    {
        Player.Feed.TouchDown(point);
        if (run.ReactionSeconds > 0)
            Wait(Frame);
        Player.Feed.TouchUp(point);
        Wait(Frame);
    }

    private Vector2 AnyPoint() => Engine.Screen.FromViewport(new Vector2(Dice.NextSingle(), Dice.NextSingle()));

    private void TapAnywhere()
    {
        var point = AnyPoint();
        Note($"tap at {point:F0}");
        TapAt(point);
    }

    private void Drag()
    {
        var (from, to) = (Controls() is [_, ..] controls ? run.OneOf(controls).Point : AnyPoint(), AnyPoint());
        if (run.Sometimes(0.5))
        {
            Note($"wheel at {from:F0}");
            Player.Feed.Wheel(from, Dice.Next(-12, 5));
            Wait(Frame);
            return;
        }

        Note($"drag from {from:F0} to {to:F0}");
        Player.Feed.TouchDown(from);
        for (int third = 1; third <= 3; third++)
        {
            Wait(Frame);
            Player.Feed.Move(Vector2.Lerp(from, to, third / 3f));
        }

        Player.Feed.TouchUp(to);
        Wait(Frame);
    }

    private void Press(Key key, float seconds = Frame)
    {
        Note($"press {key}");
        Player.Feed.KeyDown(key);
        Wait(seconds);
        Player.Feed.KeyUp(key);
    }

    private void Type()
    {
        string word = run.OneOf(Words);
        Note($"type \"{word[..Math.Min(word.Length, 24)]}\"");
        Player.Feed.Type(word);
        Wait(Frame);
        if (run.Sometimes(0.5))
            Press(Key.Enter);
    }

    private void Linger()
    {
        float seconds = run.OneOf(0.5f, 1, 1, 2, 6);
        Note($"wait {seconds} s");
        Wait(seconds);
    }

    private void Fight()
    {
        if (run.Sometimes(0.25))
        {
            Press(run.OneOf(Key.W, Key.A, Key.S, Key.D, Key.Space), 1);
            return;
        }

        Note("let the hero fight");
        Player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        for (
            int second = 0;
            second < 12 && Screen is KQ_PlayUI stage && !stage.a_vResultUI.Exists() && KQ_UIBase.a_bCanPlay;
            second++
        )
        {
            Wait(1);
        }
    }

    private void Resize()
    {
        var (width, height) = run.OneOf(Windows);
        Note($"resize to {width} x {height}");
        Engine.Screen.Resize(width, height);
        Wait(Frame);
    }

    private void JumpClock() => Jump(TimeSpan.FromMinutes(run.OneOf(1, 4, 10, 45, 150, 700, 24 * 60, 8 * 24 * 60)));

    private void Jump(TimeSpan span)
    {
        Note($"the clock jumps by {span}");
        run.Scenario.Advance(span);
        run.Scenario.Lockstep.Settle();
        Wait(Frame);
    }

    private void DropSession()
    {
        var type = run.OneOf<GROUP_TYPE?>(
            null,
            GROUP_TYPE.GAME_ROOM,
            GROUP_TYPE.GAME_ROOM,
            GROUP_TYPE.CHAT_CHANNEL,
            GROUP_TYPE.CHAT_GUILD
        );
        Note($"drop {type?.ToString() ?? "all sessions"}");
        run.Scenario.Service.RoomServer.Disconnect(Player.Account.a_lSerialNO, type);
        run.Scenario.Lockstep.Settle();
        Wait(Frame);
    }

    // The game repeats a failed call once before it shows an error to the player, so an error often takes two faults.
    private void PlanMishaps()
    {
        var mishap = run.Sometimes(0.35)
            ? run.OneOf(Mishap.Lost, Mishap.Cut)
            : run.OneOf(Enum.GetValues<Mishap>()[1..]);
        if (run.Sometimes(0.4))
            mishaps.Enqueue(Mishap.None);
        for (int i = mishap is Mishap.Lost or Mishap.Refused && run.Sometimes(0.7) ? 2 : 1; i > 0; i--)
            mishaps.Enqueue(mishap);
    }

    private void LookAway()
    {
        float seconds = run.OneOf(Frame, 1, 12, 40);
        var (what, leave) = run.OneOf<(string, Action<bool>)>(
            ("sleep", Player.Client.SetPaused),
            ("minimise", Player.Client.SetMinimised),
            ("turn to another window", SetTurnedAway)
        );
        Note($"{what} for {seconds} s");
        leave(true);
        Wait(seconds);
        if (run.Sometimes(0.2))
            CloseGame();
        Player.Client.SetPaused(false);
        Player.Client.SetMinimised(false);
        SetTurnedAway(false);
        Wait(Frame);

        void SetTurnedAway(bool away) => Player.Client.SetFocused(!away);
    }

    private void AnnounceMaintenance()
    {
        if (!run.Sometimes(0.3))
            return;
        Note("the service announces its restart");
        run.Scenario.Service.RoomServer.AnnounceMaintenance();
        run.Scenario.Lockstep.Settle();
        Wait(Frame);
    }

    /// <summary>Closes the game, mostly in a stage, where progress can be lost.</summary>
    private void CloseGame()
    {
        if (Screen is not KQ_PlayUI && !run.Sometimes(0.2))
            return;
        mishaps.Clear();
        long earned = IsIdle && Player.Account.a_bDBSync ? Player.Account.GetCharacterDB()?.a_lEXP ?? 0 : 0;
        Note($"closes the window with {earned} experience");
        StartAgain();
        if (!IsSomebodyElse && Player.Account.GetCharacterDB()?.a_lEXP < earned)
        {
            Player.Fail(
                $"Closing the window has cost experience: {Player.Account.GetCharacterDB()!.a_lEXP} are left of "
                    + $"{earned}"
            );
        }
    }

    private void KillGame()
    {
        if (Screen is KQ_PlayUI || run.Sometimes(0.2))
            StartAgain(afterCrash: true);
    }

    private void StartAgain(bool afterCrash = false)
    {
        Note(afterCrash ? "the game crashes and is started again" : "the game has quit and is started again");
        Player = Prepare(run.Scenario.Restart(Player, afterCrash));
        GoHome();
    }
}
