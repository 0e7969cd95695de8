namespace Orvane.Scenarios;

/// <summary>Tests the first stages as a new player sees them.</summary>
public sealed class NewcomerScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void The_first_five_stages_can_be_won_by_hand_in_starting_gear_and_their_stars_count(byte heroClass)
    {
        const int FifthStage = 10500;
        var player = scenario.StartHero(slot: heroClass);

        // The numbers of consecutive stages differ by 100.
        for (int stage = StageIds.Intro; stage <= FifthStage; stage += 100)
        {
            player.EnterStage(stage).FightByHand();
            player.LeaveStage();
        }

        // A victory brings two or three stars.
        const int StarMission = 20005;
        var mission = player.Missions.GetMission(KQ_MissionType.challenge, StarMission)!;
        Assert.InRange(mission.a_iProgressValue, 5 * 2, 5 * 3);
    }

    [Fact]
    public void The_movement_tutorial_shows_the_keys_of_the_keyboard()
    {
        var player = StartTutorialWith(UseKeyboard);

        // The message shows the letters W, A, S and D, and no picture of a stick.
        Assert.Contains("W", player.Texts);
        Assert.Null(player.Find("keys_move/stick"));

        // The hint that stays beside the hero shows no stick either.
        CloseMessage(player, UseKeyboard);
        Assert.Null(player.Find("lessonStick"));
    }

    [Fact]
    public void The_movement_tutorial_shows_no_keys_and_no_touch_stick_to_players_with_a_gamepad()
    {
        var player = StartTutorialWith(UseGamepad);

        // The message shows neither the letters W, A, S and D nor a stick on the screen.
        Assert.DoesNotContain("W", player.Texts);
        Assert.Null(player.Find("keys_move/stick"));

        // The hint that stays beside the hero shows no stick either.
        CloseMessage(player, UseGamepad);
        Assert.Null(player.Find("lessonStick"));
    }

    [Fact]
    public void The_movement_tutorial_shows_a_stick_to_players_with_a_touch_screen()
    {
        var player = StartTutorialWith(TouchScreen);

        // The message shows a stick instead of the letters W, A, S and D.
        Assert.DoesNotContain("W", player.Texts);
        Assert.NotNull(player.Find("keys_move/stick"));

        // So does the hint that stays beside the hero.
        CloseMessage(player, TouchScreen);
        Assert.NotNull(player.Find("lessonStick"));
    }

    [Theory]
    [InlineData(StageIds.DailyDungeon, 0)]
    [InlineData(3010200, 1)]
    [InlineData(3010300, 2)]
    [InlineData(3010400, 0)]
    [InlineData(3010500, 2)]
    public void The_first_daily_dungeon_can_be_won_by_hand_in_starting_gear(int stage, byte heroClass)
    {
        // A tutorial leads players to this dungeon when they have reached level 6.
        var player = scenario.StartHero(slot: heroClass, prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(5)!.a_lTotalEXP)
        );
        Assert.Equal(6, player.HeroRecord.a_iLevel);

        player.EnterStageForFree(stage);

        // A hero who dies here can be revived for free.
        Assert.Equal(0, player.Stage.a_vStageDB!.a_vStageData!.a_iRevivalCost);

        player.FightByHand();
    }

    [Theory]
    [InlineData("text_key_message_attack_title", Key.MouseRight, KQ_AnimatableUnit.m_iAnimAttack)]
    [InlineData("text_key_message_skill_title", Key.Digit1, KQ_AnimatableUnit.m_iAnimDash)]
    [InlineData("text_key_message_dodge_title", Key.Space, KQ_AnimatableUnit.m_iAnimDodge)]
    public void A_key_that_a_tutorial_asks_for_closes_it_and_acts(string tutorial, Key key, int expectedAnimation)
    {
        var player = scenario.StartHero();
        player.WaitForMovementTutorial();
        bool hasActed = false;

        // Use no skill before the tutorial asks for it. Otherwise it would still be on cooldown.
        var hands = new Hands(player, secondsToASkill: 1000);

        // Play to the end of the stage. Whenever a message is open, the following code runs first.
        player.Fight(hands, read: () =>
        {
            // This is another message, which the simulated player closes with Enter.
            if (player.Hides(tutorial))
                return;

            player.Feed.KeyDown(key);
            player.Wait(0.1f);
            player.Feed.KeyUp(key);
            player.Wait(0.1f);

            // The key has closed the tutorial, and the hero does what the tutorial has explained.
            Assert.True(player.Hides(tutorial));
            hasActed = player.HeroInStage.GetCurrentAnimState() == expectedAnimation;
        });

        Assert.True(hasActed);
    }

    [Fact]
    public void The_first_enemies_appear_only_after_the_hero_has_moved()
    {
        const int FirstWave = 1;
        var player = scenario.StartHero();
        player.WaitForMovementTutorial();

        // Close the message, but stay where the hero is.
        player.Press(Key.Enter);
        player.Wait(9);
        Assert.False(player.Stage.ExistsAliveUnit(FirstWave));

        player.Feed.KeyDown(Key.W);
        player.Wait(1);
        player.Feed.KeyUp(Key.W);

        player.WaitFor(() => player.Stage.ExistsAliveUnit(FirstWave), seconds: 5);
        player.WaitForText(Localization.Get("text_key_message_attack_title"));
    }

    private static void UseKeyboard(Player player) => player.Press(Key.Shift);

    private static void UseGamepad(Player player) => player.Press(Key.PadLeftShoulder);

    private static void TouchScreen(Player player)
    {
        var middle = Screen.Bounds.Centre;
        player.Feed.TouchDown(middle, finger: 1);
        player.Feed.TouchUp(middle, finger: 1);
        player.Step();
    }

    /// <summary>Starts a new player, who uses a device when the first message of the tutorial is open.</summary>
    private Player StartTutorialWith(Action<Player> useDevice)
    {
        var player = scenario.StartHero(nickname: "newcomer").WaitForMovementTutorial();
        useDevice(player);
        player.Picture($"movement tutorial, {useDevice.Method.Name}", afterSeconds: 1);
        return player;
    }

    /// <summary>Closes the first message of the tutorial. After that, a hint stays beside the hero.</summary>
    private static void CloseMessage(Player player, Action<Player> useDevice)
    {
        player.Press(Key.Enter);
        player.WaitFor(() => player.Find("lesson") != null);
        useDevice(player);
        player.Picture($"first steps, {useDevice.Method.Name}", afterSeconds: 1);
    }
}
