namespace Orvane.Scenarios;

/// <summary>
/// Plays one player at random, and prefers controls that it has seldom used. All random numbers come from the run, in a
/// fixed order, so that a run can be repeated.
/// </summary>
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
    private readonly Dictionary<string, int> useCounts = [];
    private readonly (int Weight, Action Run)[] actions;

    /// <summary>Faults for the next requests to the service.</summary>
    private readonly Queue<Mishap> mishaps = [];

    /// <summary>The week in which the account was checked last.</summary>
    private DateTime? week;

    public Monkey(MonkeyRun run, string nickname)
    {
        this.run = run;
        Nickname = nickname;
        Player = Prepare(run.Scenario.StartGame(nickname));
        actions =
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

    /// <summary>Does something at random, and usually waits until the game has reacted.</summary>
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
            bool writesToOthers = ChatLine != null && run.Sometimes(0.5);
            if (writesToOthers)
                WriteWhileCalled();
            else
                Type();
        }
        else
        {
            Draw(actions, action => action.Weight).Run();
        }

        // Sometimes the next step comes before the game has reacted to this one.
        if (run.Sometimes(0.85))
            AwaitControls();
        RecordWhatIsShown();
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

    /// <summary>Returns what goes wrong with a request of the player.</summary>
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

    /// <summary>True if no request is running or waiting.</summary>
    private bool IsIdle =>
        !KQ_ResMGR.a_inst.a_bIsSwitching && !Player.Account.m_bAPIProcess && KQ_APICtrl.a_eAPI == KQ_API.count;

    /// <summary>True if the game shows that it is waiting for something other than the player.</summary>
    private bool IsBusy =>
        KQ_ResMGR.a_inst.a_bIsSwitching || (!IsIdle && Player.Account.m_eSTEP != KQ_AccountCtrl.STEP.Wait);

    private Player Prepare(Player player)
    {
        Time.DeviceNow = run.Scenario.Service.Now;
        LocalRandom.Seed(Dice.Next());
        KQ_Util.RandomSeed(Dice.Next());
        Scenes.Loaded += () => run.Reach.Note(Reach.Screens, Scenes.Current);
        player.InputQueue.ReactionSeconds = run.ReactionSeconds;
        return player;
    }

    /// <summary>Returns one of the choices at random. Those with a higher weight are more likely.</summary>
    private T Draw<T>(IReadOnlyList<T> choices, Func<T, double> weightOf)
    {
        double[] weights = [.. choices.Select(weightOf)];
        double remaining = Dice.NextDouble() * weights.Sum();
        for (int i = 0; i < weights.Length; i++)
        {
            remaining -= weights[i];
            if (remaining < 0)
                return choices[i];
        }

        return choices[0];
    }

    /// <summary>Writes a line into the log of the run.</summary>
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

    /// <summary>Taps one of the controls on the screen.</summary>
    private void UseControl()
    {
        var controls = Controls();
        if (controls.Count == 0)
        {
            Linger();
            return;
        }

        // All rows of a list have the same name, and together count as about one control.
        var countsByName = controls.CountBy(control => control.Name).ToDictionary();
        var chosen = Draw(controls, control =>
        {
            bool isPreferred = control.LastNames.Any(preferredControls.Contains);
            double weight = isPreferred ? 6 : control.Weight / Math.Pow(1 + CountUses(control), 1.5);
            return weight / Math.Sqrt(countsByName[control.Name]);
        });
        useCounts[chosen.Name] = CountUses(chosen) + 1;
        if (run.Sometimes(0.03))
        {
            Note($"right click on {chosen}");
            Player.InputQueue.RightClick(chosen.Point);
            Wait(Frame);
        }
        else
        {
            Tap(chosen, times: run.Sometimes(0.05) ? 2 : 1);
        }
    }

    private int CountUses(Control control) => useCounts.GetValueOrDefault(control.Name);

    private void Tap(Control control, int times = 1)
    {
        Note($"tap {control}{(times > 1 ? " twice" : "")}");
        for (int i = 0; i < times; i++)
            TapAt(control.Point);
    }

    private void TapAt(Vector2 point)
    {
        Player.InputQueue.TouchDown(point);
        if (run.ReactionSeconds > 0)
            Wait(Frame);
        Player.InputQueue.TouchUp(point);
        Wait(Frame);
    }

    private Vector2 ChoosePoint() => Engine.Screen.FromViewport(new Vector2(Dice.NextSingle(), Dice.NextSingle()));

    private void TapAnywhere()
    {
        var point = ChoosePoint();
        Note($"tap at {point:F0}");
        TapAt(point);
    }

    /// <summary>Turns the mouse wheel or drags the mouse, usually from a control.</summary>
    private void Drag()
    {
        var controls = Controls();
        var from = controls.Count > 0 ? run.OneOf(controls).Point : ChoosePoint();
        var to = ChoosePoint();
        if (run.Sometimes(0.5))
        {
            Note($"wheel at {from:F0}");
            Player.InputQueue.Wheel(from, Dice.Next(-12, 5));
            Wait(Frame);
            return;
        }

        Note($"drag from {from:F0} to {to:F0}");
        Player.InputQueue.TouchDown(from);
        for (int third = 1; third <= 3; third++)
        {
            Wait(Frame);
            Player.InputQueue.Move(Vector2.Lerp(from, to, third / 3f));
        }

        Player.InputQueue.TouchUp(to);
        Wait(Frame);
    }

    private void Press(Key key, float seconds = Frame)
    {
        Note($"press {key}");
        Player.InputQueue.KeyDown(key);
        Wait(seconds);
        Player.InputQueue.KeyUp(key);
    }

    private void Type()
    {
        string word = run.OneOf(Words);
        Note($"type \"{word[..Math.Min(word.Length, 24)]}\"");
        Player.InputQueue.Type(word);
        Wait(Frame);
        if (run.Sometimes(0.5))
            Press(Key.Enter);
    }

    /// <summary>Does nothing for a while.</summary>
    private void Linger()
    {
        float seconds = run.OneOf(0.5f, 1, 1, 2, 6);
        Note($"wait {seconds} s");
        Wait(seconds);
    }

    /// <summary>Moves the hero, or lets it fight by itself for a while.</summary>
    private void Fight()
    {
        if (run.Sometimes(0.25))
        {
            Press(run.OneOf(Key.W, Key.A, Key.S, Key.D, Key.Space), 1);
            return;
        }

        Note("let the hero fight");
        Player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        for (int second = 0; second < 12 && IsFighting; second++)
            Wait(1);
    }

    private static bool IsFighting => Screen is KQ_PlayUI stage && !stage.a_vResultUI.Exists() && KQ_UIBase.a_bCanPlay;

    private void Resize()
    {
        var (width, height) = run.OneOf(Windows);
        Note($"resize to {width} x {height}");
        Engine.Screen.Resize(width, height);
        Wait(Frame);
    }

    /// <summary>Moves the clock forward, by up to eight days.</summary>
    private void JumpClock() => Jump(TimeSpan.FromMinutes(run.OneOf(1, 4, 10, 45, 150, 700, 24 * 60, 8 * 24 * 60)));

    private void Jump(TimeSpan span)
    {
        Note($"the clock jumps by {span}");
        run.Scenario.AdvanceClock(span);
        run.Scenario.Lockstep.Settle();
        Wait(Frame);
    }

    /// <summary>Breaks a connection to the service, or all of them.</summary>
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

    /// <summary>Chooses what goes wrong with the next requests.</summary>
    private void PlanMishaps()
    {
        // The service never refuses the repetition of a change that it has made, so a refusal could come too late.
        var mishap = run.Sometimes(0.35)
            ? run.OneOf(Mishap.Lost, Mishap.Cut)
            : run.OneOf(Enum.GetValues<Mishap>().Except([Mishap.None, Mishap.Denied]).ToList());
        if (run.Sometimes(0.4))
            mishaps.Enqueue(Mishap.None);

        // The game repeats a failed call once before it shows an error to the player, so an error often takes two
        // faults.
        bool failsTwice = mishap is Mishap.Lost or Mishap.Refused && run.Sometimes(0.7);
        mishaps.Enqueue(mishap);
        if (failsTwice)
            mishaps.Enqueue(mishap);
    }

    /// <summary>Sends the game to the background for a while, or the machine to sleep.</summary>
    private void LookAway()
    {
        float seconds = run.OneOf(Frame, 1, 12, 40);
        var (what, setAway) = run.OneOf<(string, Action<bool>)>(
            ("sleep", Player.Client.SetPaused),
            ("minimise", Player.Client.SetMinimised),
            ("turn to another window", isAway => Player.Client.SetFocused(!isAway))
        );
        Note($"{what} for {seconds} s");
        setAway(true);
        Wait(seconds);
        if (run.Sometimes(0.2))
            CloseGame();
        Player.Client.SetPaused(false);
        Player.Client.SetMinimised(false);
        Player.Client.SetFocused(true);
        Wait(Frame);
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

    /// <summary>
    /// Closes and restarts the game, mostly in a stage, where progress can be lost. Fails if the hero has less
    /// experience afterwards.
    /// </summary>
    private void CloseGame()
    {
        if (Screen is not KQ_PlayUI && !run.Sometimes(0.2))
            return;
        mishaps.Clear();
        long experienceBefore = IsIdle && Player.Account.a_bDBSync ? Player.Account.GetCharacterDB()?.a_lEXP ?? 0 : 0;
        Note($"closes the window with {experienceBefore} experience");
        StartAgain();
        if (IsSomebodyElse)
            return;

        long? experience = Player.Account.GetCharacterDB()?.a_lEXP;
        if (experience < experienceBefore)
        {
            Player.Fail($"Closing the window has cost experience: {experience} are left of {experienceBefore}");
        }
    }

    /// <summary>Crashes and restarts the game, mostly in a stage.</summary>
    private void KillGame()
    {
        if (Screen is KQ_PlayUI || run.Sometimes(0.2))
            StartAgain(afterCrash: true);
    }

    private void StartAgain(bool afterCrash = false)
    {
        Note(afterCrash ? "the game crashes and is started again" : "the game has quit and is started again");
        Player = Prepare(run.Scenario.RestartGame(Player, afterCrash));
        GoHome();
    }
}
