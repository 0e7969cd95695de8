namespace Orvane.Scenarios;

/// <summary>Tests the first stages as a new player sees them.</summary>
public sealed class NewcomerScenarios : IDisposable
{
    // The easiest daily dungeon of each element.
    private const int FireDungeon = StageIds.DailyDungeon;
    private const int IceDungeon = 3010200;
    private const int ThunderDungeon = 3010300;
    private const int PoisonDungeon = 3010400;
    private const int DarkDungeon = 3010500;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Each_class_can_win_the_first_five_stages_in_starting_gear_with_two_stars_on_average(byte heroClass)
    {
        int[] firstStages = [StageIds.Intro, 10200, 10300, 10400, 10500];
        var player = scenario.StartHero(slot: heroClass);

        // The hero may drink potions, because new players have some.
        Assert.True(player.Account.a_iHPPotion > 0);

        foreach (int stage in firstStages)
        {
            // This fails if the hero dies.
            player.EnterStage(stage).FightByHand();
            player.LeaveStage();
        }

        // A victory brings one to three stars. The faster it is, the more. A mission counts them all.
        const int MissionThatCountsStars = 20005;
        var mission = player.Missions.GetMission(KQ_MissionType.challenge, MissionThatCountsStars)!;
        Assert.InRange(mission.a_iProgressValue, 2 * firstStages.Length, 3 * firstStages.Length);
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

    /// <summary>
    /// The town shows the easiest daily dungeon as soon as players have reached level 6. Each of the three hero classes
    /// plays some of the dungeons.
    /// </summary>
    [Theory]
    [InlineData(FireDungeon, 0)]
    [InlineData(IceDungeon, 1)]
    [InlineData(ThunderDungeon, 2)]
    [InlineData(PoisonDungeon, 0)]
    [InlineData(DarkDungeon, 2)]
    public void The_easiest_daily_dungeons_can_be_won_in_starting_gear_and_revivals_cost_nothing(
        int dungeon,
        byte heroClass
    )
    {
        var player = StartInStartingGearAtLevel6(heroClass);

        player.EnterStageForFree(dungeon);
        Assert.Equal(0, player.Stage.a_vStageDB!.a_vStageData!.a_iRevivalCost);

        // The hero needs no revival, though. This fails if the hero dies.
        player.FightByHand();
    }

    /// <summary>In the first fight, several tutorials open. Each explains a key, which players try at once.</summary>
    [Theory]
    [InlineData("text_key_message_attack_title", Key.J, KQ_AnimatableUnit.m_iAnimAttack)]
    [InlineData("text_key_message_skill_title", Key.Digit1, KQ_AnimatableUnit.m_iAnimDash)]
    [InlineData("text_key_message_dodge_title", Key.Space, KQ_AnimatableUnit.m_iAnimDodge)]
    public void The_key_that_a_tutorial_explains_closes_the_tutorial_and_acts_at_once(
        string titleOfTutorial,
        Key explainedKey,
        int expectedAnimation
    )
    {
        var player = scenario.StartHero();
        player.WaitForMovementTutorial();
        bool hasActed = false;

        PlayStage(player, titleOfTutorial, onTutorial: () =>
        {
            // The key is down for a single frame.
            player.Press(explainedKey);
            player.Wait(0.2f);

            // The tutorial has closed. The hero already attacks, dodges, or dashes to an enemy to use the skill.
            Assert.True(player.IsTextAbsent(titleOfTutorial));
            hasActed = player.HeroInStage.GetCurrentAnimState() == expectedAnimation;
        });

        Assert.True(hasActed);
    }

    /// <summary>The tutorial about attacking shows the left mouse button, and the enemies behind it.</summary>
    [Fact]
    public void A_click_beside_the_tutorial_about_attacking_closes_it_and_attacks()
    {
        const string title = "text_key_message_attack_title";
        var player = scenario.StartHero();
        player.WaitForMovementTutorial();
        bool hasAttacked = false;

        PlayStage(player, title, onTutorial: () =>
        {
            var middle = Screen.Bounds.Centre;
            player.InputQueue.TouchDown(middle);
            player.InputQueue.TouchUp(middle);
            player.Wait(0.2f);

            Assert.True(player.IsTextAbsent(title));
            hasAttacked = player.HeroInStage.GetCurrentAnimState() == KQ_AnimatableUnit.m_iAnimAttack;
        });

        Assert.True(hasAttacked);
    }

    /// <summary>New players click on the enemies around the hero before they know any key.</summary>
    [Fact]
    public void A_click_on_an_enemy_near_the_hero_attacks()
    {
        const float metresToEnemy = 2.5f;
        var player = scenario.StartHero(level: 5).EnterStageForFree(StageIds.Adventure).StopAutoPlay().WaitForFight();
        var camera = player.Stage.a_vCamera3D!.Owner.Get<Camera>()!;

        for (int degrees = 0; degrees < 360; degrees += 45)
        {
            var (east, north) = MathF.SinCos(float.DegreesToRadians(degrees));
            var enemy = player.HeroInStage.Owner.Position + new Vector3(east, 0, north) * metresToEnemy;
            var point = camera.WorldToViewport(enemy);
            player.InputQueue.TouchDown(Engine.Screen.FromViewport(new Vector2(point.X, point.Y)));
            player.Step();
            Assert.True(player.Stage.a_vJoystickCtrl!.GetPressed("Attack"), $"at {degrees} degrees");

            player.InputQueue.TouchUp(default);
            player.Wait(0.5f);
        }
    }

    private Player StartInStartingGearAtLevel6(byte heroClass)
    {
        // The row of level 5 has the experience at its end.
        var player = scenario.StartHero(slot: heroClass, prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(5)!.a_lTotalEXP)
        );
        Assert.Equal(6, player.HeroRecord.a_iLevel);
        return player;
    }

    /// <summary>Plays the whole first stage, and calls the action when the tutorial with this title opens.</summary>
    private static void PlayStage(Player player, string titleOfTutorial, Action onTutorial)
    {
        // Use no skill before the tutorial about skills. Otherwise it would still be on cooldown.
        var hands = new Hands(player, secondsToASkill: 1000);
        player.Fight(hands, onMessage: CheckTitle);

        void CheckTitle()
        {
            if (!player.IsTextAbsent(titleOfTutorial))
                onTutorial();
        }
    }

    private static void UseKeyboard(Player player) => player.Press(Key.Shift);

    private static void UseGamepad(Player player) => player.Press(Key.PadLeftShoulder);

    private static void TouchScreen(Player player)
    {
        var middle = Screen.Bounds.Centre;
        player.InputQueue.TouchDown(middle, finger: 1);
        player.InputQueue.TouchUp(middle, finger: 1);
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
