namespace Orvane.Scenarios;

/// <summary>Tests the first stages as a new player sees them.</summary>
public sealed class NewcomerScenarios : IDisposable
{
    private const int FirstStars = 20005;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void The_first_five_stages_can_be_won_by_hand_in_starting_gear_and_their_stars_count(byte slot)
    {
        var player = scenario.StartHero(slot: slot);
        for (int stage = KQ_Constant.m_iIntroStageID; stage <= 10500; stage += 100)
        {
            player.EnterStage(stage).FightByHand();
            player.LeaveStage();
        }

        Assert.InRange(player.Missions.GetMission(KQ_MissionType.challenge, FirstStars)!.a_iProgressValue, 10, 15);
    }

    [Theory]
    [InlineData("keys")]
    [InlineData("pad")]
    [InlineData("finger")]
    public void The_movement_tutorial_shows_the_controls_of_the_device_in_use(string hand)
    {
        var player = scenario.StartHero(nickname: "newcomer");
        player.WaitForText(Localization.Get("text_key_message_move_title"), Player.FramesToAScene);
        Use();
        player.Picture($"move lesson by {hand}", 1);
        Assert.Equal(
            (hand == "keys", hand == "finger"),
            (player.Texts.Contains("W"), player.Find("keys_move/stick") != null)
        );

        player.Press(Key.Enter);
        player.WaitFor(() => player.Find("lesson") != null);
        Use();
        player.Picture($"first steps by {hand}", 1);
        Assert.Equal(hand == "finger", player.Find("lessonStick") != null);

        void Use()
        {
            if (hand == "finger")
            {
                var middle = Screen.Bounds.Centre;
                player.Feed.TouchDown(middle, finger: 1);
                player.Feed.TouchUp(middle, finger: 1);
                player.Step();
            }
            else
            {
                player.Press(hand == "pad" ? Key.PadLeftShoulder : Key.Shift);
            }
        }
    }

    /// <summary>The hero has the level at which a lesson leads the player to this dungeon.</summary>
    [Theory]
    [InlineData(StageIds.DailyDungeon, 0)]
    [InlineData(3010200, 1)]
    [InlineData(3010300, 2)]
    [InlineData(3010400, 0)]
    [InlineData(3010500, 2)]
    public void The_first_daily_dungeon_can_be_won_by_hand_in_starting_gear(int stage, byte slot)
    {
        var player = scenario.StartHero(slot: slot, prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(5)!.a_lTotalEXP)
        );
        Assert.Equal(6, player.Account.GetCharacterDB()!.a_iLevel);
        var door = player.Ask(() => new SceneObject("door"));
        var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stage });
        player.Enters(stage, gate.LoadScene);
        Assert.Equal(0, player.Stage.a_vStageDB!.a_vStageData!.a_iRevivalCost);

        player.FightByHand();
    }

    [Theory]
    [InlineData("text_key_message_attack_title", Key.MouseRight, KQ_AnimatableUnit.m_iAnimAttack)]
    [InlineData("text_key_message_skill_title", Key.Digit1, KQ_AnimatableUnit.m_iAnimDash)]
    [InlineData("text_key_message_dodge_title", Key.Space, KQ_AnimatableUnit.m_iAnimDodge)]
    public void A_key_that_a_tutorial_asks_for_closes_it_and_acts(string tutorial, Key key, int action)
    {
        var player = scenario.StartHero();
        player.WaitForText(Localization.Get("text_key_message_move_title"), Player.FramesToAScene);
        bool hasActed = false;

        // If the hero used the skill before, it would still be on cooldown.
        player.Fight(new Hands(player, secondsToASkill: 1000), read: () =>
        {
            if (player.Hides(tutorial))
                return;

            player.Feed.KeyDown(key);
            player.Wait(0.1f);
            player.Feed.KeyUp(key);
            player.Wait(0.1f);

            // For the skill, the hero first runs to an enemy.
            Assert.True(player.Hides(tutorial));
            hasActed = player.Stage.a_vMainChar!.GetCurrentAnimState() == action;
        });

        Assert.True(hasActed);
    }

    [Fact]
    public void The_first_enemies_appear_only_after_the_hero_has_moved()
    {
        var player = scenario.StartHero();
        player.WaitForText(Localization.Get("text_key_message_move_title"), Player.FramesToAScene);
        player.Press(Key.Enter);
        player.Wait(9);
        Assert.False(player.Stage.ExistsAliveUnit(1));

        player.Feed.KeyDown(Key.W);
        player.Wait(1);
        player.Feed.KeyUp(Key.W);
        player.WaitFor(() => player.Stage.ExistsAliveUnit(1), seconds: 5);
        player.WaitForText(Localization.Get("text_key_message_attack_title"));
    }
}
