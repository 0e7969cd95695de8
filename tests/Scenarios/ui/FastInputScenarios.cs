using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that the game reacts to players who press keys quickly, and that each press reaches only the window that the
/// player has opened.
/// </summary>
public sealed class FastInputScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private Player player = null!;

    private bool IsStageStarting => KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is KQ_PlayUI;

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Enter_on_the_world_map_opens_a_stage_and_starts_it(int pressesPerSecond)
    {
        StartInTown(level: 60);
        player.GoTo(KQ_Constant.m_strSceneStage).Wait(2);

        // The first press opens the window of a stage, and the next one starts it.
        PressUntil(() => IsStageStarting, Key.Enter, pressesPerSecond);
    }

    /// <summary>The captain in town offers adventures. The player walks there, and then presses only one key.</summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void At_most_four_presses_lead_from_the_captain_into_an_adventure(string key) =>
        Assert.InRange(CountPressesToFight(KQ_ContentsMoveNPCType.adventure, key), 1, 4);

    /// <summary>
    /// This takes more presses than an adventure, because a help page opens first, and the player has two choices to
    /// make.
    /// </summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void At_most_eight_presses_of_one_key_lead_into_the_daily_dungeon(string key) =>
        Assert.InRange(CountPressesToFight(KQ_ContentsMoveNPCType.dayli, key), 1, 8);

    [Fact]
    public void Repeated_Enter_presses_lead_from_one_fight_into_the_next()
    {
        StartInTown(level: 60);
        player.EnterStage(StageIds.Adventure);
        long oldPoints = player.Account.a_lAdventurePoint;

        // Win the first fight. The next one has begun when the player has paid for it.
        player.WinStage();

        new Hand(player, "Enter").PressRepeatedly(pressesPerSecond: 3, seconds: 20, until: HasPaidForNextFight);

        Assert.True(HasPaidForNextFight());

        bool HasPaidForNextFight() => player.Account.a_lAdventurePoint < oldPoints;
    }

    /// <summary>
    /// A new window ignores keys until the player could see it. This must not take longer if the player presses fast.
    /// </summary>
    [Fact]
    public void Pressing_Escape_repeatedly_soon_closes_the_mail()
    {
        StartInTown(level: 30);

        // The service sends a mail to Ada, who opens it.
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "mail Ada");
        player.Wait(1);
        player.Tap("mail");
        player.WaitFor(() => player.CanTap("collectAll"));

        PressUntil(() => player.Find("collectAll") == null, Key.Escape, pressesPerSecond: 3);
    }

    [Fact]
    public void Enter_starts_the_next_stage_after_a_victory()
    {
        StartInTown(level: 60);
        player.EnterStage(StageIds.Intro).Fight().Wait(2);

        // The first press leads from the result to the map, where the window of the next stage opens.
        player.Press(Key.Enter);
        player.WaitForScene(KQ_Constant.m_strSceneStage).WaitFor(() => player.CanTap("Start"));

        PressUntil(() => IsStageStarting, Key.Enter, pressesPerSecond: 2);
    }

    [Fact]
    public void Pressing_Escape_repeatedly_soon_closes_the_advertisement_in_town()
    {
        player = scenario.StartHero(level: 10);
        player.RequireReactionTime();
        player.WaitFor(() => player.Town.a_vADScreenCTRL.Exists(), Player.FramesToAScene);

        PressUntil(() => !player.Town.a_vADScreenCTRL.Exists(), Key.Escape, pressesPerSecond: 3);
    }

    [Fact]
    public void Arrows_steer_the_hero_again_once_a_window_has_been_closed()
    {
        StartInTown(level: 60);

        // Open the missions, move the focus there, and close them. Do this twice, because the game remembers the focus,
        // and could restore it at the second visit.
        for (int visit = 1; visit <= 2; visit++)
        {
            player.Press(Key.L);
            player.Wait(1.5f);
            player.Press(Key.Tab);
            player.Wait(0.3f);
            player.Press(Key.Escape);
            player.Wait(1);
        }

        var hero = player.Town.a_vMainChar!.Owner;
        var oldPosition = hero.Position;
        player.InputQueue.KeyDown(Key.Left);
        player.Wait(1);
        Assert.True(Vector3.Distance(oldPosition, hero.Position) > 1, "The arrows still move the focus.");
    }

    /// <summary>The player thinks that the chat is open, and types "ok".</summary>
    [Fact]
    public void Letters_typed_outside_the_chat_buy_nothing()
    {
        StartInTown(level: 30);
        long oldGold = player.Account.a_lGold;

        // Outside the chat, letters can open menus, and Enter presses a button there.
        TypeLetter(Key.O, "o");
        TypeLetter(Key.K, "k");
        TypeLetter(Key.Enter, letter: "");
        player.Wait(3);

        Assert.Equal(oldGold, player.Account.a_lGold);

        void TypeLetter(Key key, string letter)
        {
            player.InputQueue.Type(letter);
            player.Press(key);
            player.Wait(0.15f);
        }
    }

    /// <summary>Walks to somebody in town who offers fights, and counts the presses until a fight begins.</summary>
    private int CountPressesToFight(KQ_ContentsMoveNPCType npc, string key)
    {
        StartInTown(level: 30);
        player.Town.MoveToNPC(npc);
        player.WaitFor(() => HasLoaded() && HasOpenedMenu(), Player.FramesToAScene);

        int presses = 0;
        while (presses < 30 && !player.InGame(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI))
        {
            new Hand(player, key).Press();
            presses++;
            player.Wait(0.7f);
            player.WaitFor(HasLoaded, Player.FramesToAScene);
        }

        return presses;

        bool HasOpenedMenu() => Scenes.Current == KQ_Constant.m_strSceneStage || player.FrontPopup != null;

        static bool HasLoaded() => !KQ_ResMGR.a_inst.a_bIsSwitching;
    }

    private void StartInTown(int level)
    {
        player = scenario.StartInTown("Ada", level);
        player.Wait(1);
        player.RequireReactionTime();
    }

    /// <summary>Presses the key repeatedly. The game must react within about two seconds.</summary>
    private void PressUntil(Func<bool> hasReacted, Key key, int pressesPerSecond)
    {
        int maxPresses = 2 * pressesPerSecond + 2;
        for (int press = 0; press < maxPresses; press++)
        {
            player.Press(key);
            player.Step(60 / pressesPerSecond - 2);
            if (player.InGame(hasReacted))
                return;
        }

        player.Fail($"The game has ignored {maxPresses} presses of {key}.");
    }
}
