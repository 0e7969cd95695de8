namespace Orvane.Scenarios;

// The way back to town, and the buttons that lead out of the town.
public sealed partial class Monkey
{
    /// <summary>Game time within which the monkey must reach the town from anywhere.</summary>
    private const float SecondsToHome = 60;

    private const int NoWayOut = 3;

    // Every hit cancels the countdown for leaving a melee, so the monkey may have to wait for a pause in the fight or
    // for its hero's death.
    private const float SecondsOutOfMelee = 180;

    /// <summary>Names of the controls that the monkey prefers until it takes the next door.</summary>
    private string[] preferredControls = [];

    /// <summary>Where the monkey goes from the town. The first one lets it choose by itself.</summary>
    public static IReadOnlyList<Door> Doors { get; } =
    [
        new(""),
        new("adventure"),
        new("adventure"),
        new("skills"),
        new("skills", "first second head equip learnGold raiseGold"),
        new("shop"),
        new("missions"),
        new("mail"),
        new("mail", "sendGold choose more send"),
        new("options"),
        new("portrait"),
        new("portrait", "next otherSet start"),
        new("chest"),
        new("friends"),
        new("warResults"),
        new("rankings"),
        new("walker"),
        new("statue"),
        new("chat", "whisperTab newWhisper whisper words sendWhisper delete"),
        new("kaya"),
        new("daily"),
        new("arena"),
        new("arena", Minute: 30),
        new("battlefield", Minute: 66),
        new("valor", Minute: 1),
        new("raid", "partyRaid card3 raidCompanion1 raidCompanion2 invite raidStart"),
        new("raid", "liveRaid startRaid"),
        new("territory"),
        new("plunder", "attack defend", Hour: 18),
        new("guild"),
        new("guild", "createTab guildName found"),
        new("guild", "boardTab write subject words post"),
        new("guild", "membersTab manage settingsTab requestsTab apply guildSkills invite"),
        new("guild", "warTab exchange trade aimForMe ready go"),
        new("mercenaryOff", "register training go strike claim"),
        new("mercenaryOff", "register rewardList ranking titles mercenaryOn"),
        new("ancients", "openStorage register feed btn_liberate btn_skill_up"),
        new("ancients", "passive_skillinfo btn_skill_up"),
        new("costumes"),
        new("costumes", "ownedTab open raise advance start"),
        new("items", "costumeTab open raise advance partChange statChange start rollback"),
        new("items"),
        new("items", "ui_item grow startGrowth"),
        new("items", "ui_item mix startMix safe"),
        new("items", "ui_item advance startAdvance"),
        new("items", "optionChange ui_item row startTransfer"),
        new("items", "ui_item transcend startTranscend"),
        new("items", "ui_item reinforce reinforceNormal"),
    ];

    /// <summary>The buttons that lead to modes for two players.</summary>
    public static IReadOnlyList<Door> DoorsForTwo { get; } =
    [
        new("companion", "duelLive accept"),
        new("arena", "arenaStart"),
        new("raid", "liveRaid startRaid"),
        new("battlefield", "fieldEnter kick expel", Minute: 66),
        new("valor", Minute: 1),
    ];

    private static bool IsInTown =>
        Screen is KQ_SquareUI { HasStartedUp: true, a_bLobbyfirstStarted: true }
        && Scenes.Current == KQ_Constant.m_strSceneTown;

    /// <summary>True if the player is in town and can open its menus.</summary>
    private bool IsHome =>
        IsInTown
        && IsIdle
        && !Screen!.a_bShowsPopup
        && Screen.EnableKeyINPUT()
        && Player.IsConnectedTo(GROUP_TYPE.GAME_ROOM)
        && Controls().Exists(control => control.Owner.Name == "items");

    /// <summary>
    /// True if the player has chosen another server. That choice survives a restart, and the veteran has no account
    /// there, so the run ends.
    /// </summary>
    private bool IsOnAnotherServer => IsSomebodyElse && Player.Account.a_strGameDB != "01";

    /// <summary>True if the chat sessions are connected.</summary>
    private bool IsChatting =>
        Player.IsConnectedTo(GROUP_TYPE.CHAT_CHANNEL)
        && (
            Player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD) || Player.Account.a_vGuild == null || !Player.Account.a_bDBSync
        );

    /// <summary>
    /// Fails unless Escape and the visible buttons lead to the town in time. No connection faults occur meanwhile.
    /// </summary>
    public void GoHome()
    {
        Player.Client.MakeCurrent();
        mishaps.Clear();
        Note("GOES HOME");
        Dictionary<string, int> viewCounts = [];
        float limit = SecondsToHome;
        float start = Time.UnscaledNow;
        while (!IsHome && !IsOnAnotherServer)
        {
            if (Screen is KQ_PlayUI { a_eStageType: KQ_StageType.melee or KQ_StageType.freefight })
                limit = SecondsToHome + SecondsOutOfMelee;
            if (Time.UnscaledNow - start > limit)
                Player.Fail("Nothing leads back to town");
            TryWayOut(viewCounts);
            Wait(3 * Frame);
        }
    }

    /// <summary>
    /// Taps a control or presses Escape. Each time the monkey sees the same controls again, it tries the next way out.
    /// Later it chooses at random, so that it does not walk in circles.
    /// </summary>
    /// <param name="viewCounts">How often the monkey has seen the same controls before.</param>
    private void TryWayOut(Dictionary<string, int> viewCounts)
    {
        var controls = Controls().FindAll(control => !control.QuitsGame && control.Weight > 0);

        // The countdown for leaving a field shows only a button that cancels it.
        bool isLeavingField = controls.Exists(control =>
            control.Name.Contains("popup_channel_waiting", StringComparison.Ordinal)
        );
        if (IsBusy || isLeavingField)
            return;

        string view = string.Join(' ', controls.Select(control => control.Name + control.Shortcut).Distinct());
        int viewCount = viewCounts.GetValueOrDefault(view);
        viewCounts[view] = viewCount + 1;

        // Null stands for Escape.
        var ways = controls.DistinctBy(control => control.Name).Append(null).OrderBy(RankAsWayOut).ToList();
        int goodWayCount = ways.Count(way => RankAsWayOut(way) < NoWayOut);
        var way = viewCount < goodWayCount ? ways[viewCount] : Draw(ways, WeightOf);

        // A window that has just opened ignores input for a moment.
        if (run.ReactionSeconds > 0)
            Wait(run.ReactionSeconds);
        if (way == null)
            Press(Key.Escape);
        else
            Tap(way);
        if (Player.Client.WantsToQuit)
            Player.Fail("The way back to town ends the game");

        double WeightOf(Control? control) =>
            RankAsWayOut(control) switch
            {
                < 2 => 6,
                2 => 1,
                _ => 2.0 / ways.Count,
            };
    }

    /// <summary>Fails unless the chat sessions reconnect by themselves.</summary>
    public void CheckSessions()
    {
        float start = Player.InGame(() => Time.UnscaledNow);
        while (!IsChatting)
        {
            if (Time.UnscaledNow - start > SecondsToHome)
                Player.Fail("A chat session does not come back");
            Wait(1);
        }
    }

    /// <summary>
    /// Compares the account in the game with the one in the service. An account that is known to be out of sync is
    /// loaded again first, as the game would offer at the next change.
    /// </summary>
    public void CheckAccount()
    {
        // The game learns of the arena's new week only in the arena's menu, so the account is loaded again here.
        var lastWeek = week ?? ThisWeek;
        week = ThisWeek;
        if (!Player.Account.a_bDBSync || week != lastWeek)
        {
            Note("loads the account again");
            Player.Account.OnSyncAPI();
            GoHome();
        }

        // A guild notice may be delayed by three seconds, and waits for a lost session to reconnect.
        for (int second = 0; second < 4 || (!IsChatting && second < 20); second++)
            Wait(1);

        while (Player.IsAboutToRecharge)
            Wait(1);

        // A training is saved only when the player closes it, so the accounts differ until then.
        if (
            Player.Account.a_bDBSync
            && IsIdle
            && Screen is not KQ_PlayUI
            && IsSignedIn
            && !KQ_ResMGR.a_inst.a_bMainGame
        )
        {
            Player.AssertSameDataAsService();
        }
    }

    private DateTime ThisWeek => Orvane.Service.ResetSchedule.StartOfWeek(run.Scenario.Service.Now);

    /// <summary>
    /// Fills the bag with random items. Does nothing if an opponent was found meanwhile, because no account can be
    /// loaded in a stage.
    /// </summary>
    public void FillBag()
    {
        Player.Client.MakeCurrent();
        if (Scenes.Current != KQ_Constant.m_strSceneTown)
            return;
        Note("the bag is filled");
        run.Scenario.InService(service =>
        {
            var hero = Orvane.Service.Hero.FindCurrent(service, Serial)!;
            var ledger = new Orvane.Service.Ledger(service, Serial, "monkey");
            var kinds = KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
                .Where(row => row.a_iSetGroup == 0 && hero.Record.CheckClassCode(row.a_iClassCode))
                .ToList();
            for (bool fits = true; fits && !hero.Record.IsFullInventory(); )
            {
                fits = ledger.GrantItem(
                    hero,
                    Orvane.Service.Items.CreateItem(run.OneOf(kinds), KQ_ItemGradeType.normal)
                );
            }
            hero.Save();
        });
        Player.Client.MakeCurrent();
        Player.Account.OnSyncAPI();
        GoHome();
    }

    /// <summary>Leaves the town through a door, after moving the clock to an hour at which it is open.</summary>
    public void TakeDoor(Door door)
    {
        preferredControls = door.PreferredControls.Split(' ');
        Player.Client.MakeCurrent();
        Note($"TAKES THE DOOR \"{door.Button}\"");
        var now = run.Scenario.Service.Now;
        if (door.Minute is { } minute)
        {
            double minutesToWait = (minute - now.TimeOfDay.TotalMinutes + 24 * 60) % 120;
            bool isOpen = minutesToWait is <= 1 or >= 118;
            if (!isOpen)
                Jump(TimeSpan.FromMinutes(minutesToWait));
        }
        else if (door.Hour is { } hour && now.Hour != hour)
        {
            Jump(new TimeOnly(hour, 5) - TimeOnly.FromDateTime(now));
        }

        TapInTown(door.Button);
    }

    /// <summary>Taps a button of the town. Unfolds the groups of buttons if it is not visible.</summary>
    private void TapInTown(string button)
    {
        foreach (string name in (string[])[button, "more", button, "fold", button])
        {
            var control = Controls().FindLast(candidate => candidate.LastNames.Last() == name);
            if (control == null)
                continue;
            Tap(control);
            AwaitControls();
            if (name == button)
                break;
        }
    }

    /// <summary>
    /// Returns how likely a control leads towards the town: 0 for a direct way, up to <see cref="NoWayOut"/>.
    /// </summary>
    /// <param name="control">The control to rank, or null for Escape.</param>
    private static int RankAsWayOut(Control? control) =>
        control switch
        {
            null => 1,
            _ when control.Says("text_key_ui_popup_retry") || control.Says("text_key_ui_quit") => 0,
            _ when control.Says("text_key_ui_result_give_up") || control.Says("text_key_ui_result_leave") => 0,
            { Owner.Name: "enter" or "toTown" or "town" or "exit" or "leave" or "quit" or "tutorialHole" } => 0,
            { Owner.Name: "start" } when Screen is KQ_CharacterUI => 0,
            { Shortcut: Key.Enter } => 2,
            { LeadsOut: true } => 2,
            _ => NoWayOut,
        };

    /// <summary>A way from the town into another part of the game.</summary>
    /// <param name="Button">The button or person in town that leads there.</param>
    /// <param name="PreferredControls">
    /// Controls behind the button that the monkey always prefers, because their modes take many correct steps to reach.
    /// </param>
    /// <param name="Minute">
    /// For a mode with opening hours: a minute of every two hours at which the mode is open.
    /// </param>
    /// <param name="Hour">For a mode that opens once a day: an hour at which the mode is open.</param>
    public sealed record Door(string Button, string PreferredControls = "", int? Minute = null, int? Hour = null);
}
