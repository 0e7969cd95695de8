using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the melee. Players arrive as spectators, whom nobody sees or hits. They can join the fight against three
/// golems, or challenge each other to a duel.
/// </summary>
public sealed class MeleeScenarios : MeleeTest
{
    [Fact]
    public void Players_who_join_the_fight_see_their_own_hero_and_can_hit_the_golems()
    {
        var ada = EnterMelee("Ada");
        WaitForGolems(ada);

        // At first, Ada only watches. Her list of other players is empty.
        Assert.False(SeesOwnHero());
        ada.WaitForText("No one else is here");
        ada.Picture("watching");

        SwitchTo(ada, "fight");

        Assert.True(SeesOwnHero());
        ada.Fight(() => FindGolems(ada).Exists(golem => golem.a_iHP < golem.a_iMaxHP), seconds: 20);
        ada.Picture("sparring");

        bool SeesOwnHero() => ada.Stage.m_vCamera3D!.Owner.Get<Camera>()!.Sees(ada.HeroInStage.Owner.Layer);
    }

    [Fact]
    public void New_golems_appear_about_twenty_seconds_after_the_death_of_the_old_ones()
    {
        var ada = EnterMelee("Ada");
        JoinFight(ada);

        KillGolems(ada);
        float timeOfDeath = Time.UnscaledNow;
        WaitForGolems(ada, seconds: 30);

        // Some seconds may pass until all three are there.
        Assert.InRange(Time.UnscaledNow - timeOfDeath, 19, 27);
    }

    /// <summary>Players who fight can return to watching. That takes a few seconds.</summary>
    [Fact]
    public void A_hit_interrupts_the_return_to_watching()
    {
        var ada = EnterMelee("Ada");
        JoinFight(ada);

        SwitchTo(ada, "watch");
        ada.WaitForText("You'll become a spectator");
        Hit(FindGolems(ada)[0], ada.HeroInStage, damage: 1);

        // Ada is still a fighter, and can try it again.
        ada.WaitInFight(() => ada.CanTap("watch"));
        Assert.Equal(KQ_MeleeBattleType.Battle, ada.HeroInStage.m_eMeleeBattleType);

        // This time, nobody hits her.
        SwitchTo(ada, "watch");
        ada.WaitInFight(() => ada.CanTap("fight"));
    }

    [Fact]
    public void A_dead_hero_can_revive_for_free_or_return_to_town_even_if_a_question_was_open()
    {
        var ada = EnterMelee("Ada");
        JoinFight(ada);
        long oldOdin = ada.Account.a_lOdin;

        // The hero dies, and revives without paying odin.
        HitDeadly(FindGolems(ada)[0], ada.HeroInStage);
        ada.WaitInFight(() => ada.CanTap("revive"));
        ada.Picture("fallen", afterSeconds: 1.2f);
        ada.Tap("revive");
        ada.WaitInFight(() => !ada.HeroInStage.IsDie() && ada.CanTap("watch"));
        Assert.Equal(oldOdin, ada.Account.a_lOdin);

        // The hero dies again, while a question is open: does Ada want to watch instead of fighting?
        ada.Tap("watch");
        ada.WaitForText("Switch between");
        HitDeadly(FindGolems(ada)[0], ada.HeroInStage);
        ada.WaitInFight(() => ada.CanTap("revive"));

        // The death has closed that question, so Ada can leave the melee.
        Assert.True(ada.IsTextAbsent("text_key_ui_melee_battle_check"));
        ada.Tap("leave");
        ada.WaitForTown().AssertSameDataAsService();
    }

    /// <summary>Spectators can tap "fight", and fighters "watch".</summary>
    [Fact]
    public void The_gamepads_Select_button_switches_between_watching_and_fighting()
    {
        var ada = EnterMelee("Ada");
        WaitForGolems(ada);

        SwitchWithSelect();
        ada.WaitInFight(() => ada.CanTap("watch"));
        ada.Picture("watch");

        SwitchWithSelect();
        ada.WaitInFight(() => ada.CanTap("fight"));
        ada.Picture("fight");

        // The game asks first, and Select also agrees.
        void SwitchWithSelect()
        {
            ada.Press(Key.PadSelect);
            ada.WaitForText("Switch between");
            ada.Press(Key.PadSelect);
        }
    }

    [Fact]
    public void Maintenance_announced_in_a_melee_restarts_the_game_on_leaving()
    {
        var ada = EnterMelee("Ada");
        Scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");

        // Leave by the pause menu.
        ada.PressEscape();
        ada.WaitAndTap("exit");

        // The game goes back to its start screen, and not to the town.
        ada.WaitForScene(KQ_ResMGR.StartScene);
    }

    /// <summary>Players who fight in a melee have to wait for some seconds before they can leave it.</summary>
    [Fact]
    public void A_hit_or_Escape_cancels_the_countdown_for_leaving_and_it_can_be_started_again()
    {
        var ada = EnterMelee("Ada");
        JoinFight(ada);

        // A hit cancels the countdown.
        ada.PressEscape();
        ada.WaitAndTap("exit");
        ada.WaitForText("Leaving in");
        Hit(FindGolems(ada)[0], ada.HeroInStage, damage: 1);
        ada.WaitInFight(() => ada.CanTap("exit"), seconds: 2);

        // Now Ada cancels it herself, with Escape. The golems are dead, so that no other hit can do that.
        KillGolems(ada);
        ada.Tap("exit");
        ada.WaitForText("Leaving in");
        ada.PressEscape();

        // The third countdown runs to its end.
        ada.WaitAndTap("exit");
        ada.WaitForTown();
    }

    /// <summary>The card is a buff that players can win in a free fight.</summary>
    [Fact]
    public void The_renewal_card_triples_the_health_recovered_at_rest()
    {
        const int RenewalCard = 103;
        var ada = EnterMelee("Ada");
        JoinFight(ada);
        var hero = ada.HeroInStage;

        // The hero loses half of their health. Without enemies, they recover step by step.
        Hit(FindGolems(ada)[0], hero, damage: hero.a_iMaxHP / 2);
        KillGolems(ada);

        int normalRecovery = WaitForRecovery();

        // With the card, each step is three times as large.
        hero.a_vBuffCMD.AddBuff(RenewalCard, iDuration: 30, iCool: 0);

        Assert.Equal(3 * normalRecovery, WaitForRecovery());

        int WaitForRecovery()
        {
            int oldHealth = hero.a_iHP;
            ada.WaitInFight(() => hero.a_iHP > oldHealth);
            return hero.a_iHP - oldHealth;
        }
    }

    [Fact]
    public void Only_an_accepted_challenge_starts_a_duel()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);

        // Bo's game accepts a challenge that Ada has not sent yet. That must not count for a later challenge.
        long adasAccount = ada.Account.a_lSerialNO;
        bo.Stage.SendCC_MELEE_BATTLE_REQUEST_REPLY(adasAccount, bBattle: true);

        // Bo declines the first real challenge.
        Challenge(ada, bo);
        bo.PressEscape();
        ada.WaitForText("Bo has declined");
        Assert.Equal(KQ_MeleeBattleType.Watch, ada.HeroInStage.m_eMeleeBattleType);

        // He accepts the second one.
        Challenge(ada, bo);
        bo.Picture("challenged");
        bo.Press(Key.Enter);
        ada.WaitInFight(() => ada.HeroInStage.m_eMeleeBattleType == KQ_MeleeBattleType.Battle);
    }

    [Fact]
    public void In_a_duel_both_players_see_both_heroes_also_after_a_reconnect()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);

        // At first, Ada sees Bo only in her list of players.
        AssertListsOnlySpectator(ada, "Bo");
        Assert.False(FindHero(bo, viewer: ada).Exists());
        ada.Picture("roster");

        // Bo accepts Ada's challenge. She opens her list again, which the duel has closed.
        Challenge(ada, bo);
        bo.Press(Key.Enter);
        ada.WaitInFight(() => SeeEachOther(ada, bo));
        AssertStandFaceToFace(left: ada, right: bo);
        ada.Tap("meleePlayers");
        ada.Picture("duel");

        // Bo loses the connection for a moment. After that, Ada's list says that he is fighting.
        var oldHeroOfBo = FindHero(bo, viewer: ada);
        Scenario.Disconnect(bo);
        ada.WaitInFight(() => !oldHeroOfBo.Exists() && SeeEachOther(ada, bo));
        ada.WaitForText("Fighting");
    }

    /// <summary>Players who watch are in the list of the others, but their heroes aren't in the arena.</summary>
    [Fact]
    public void The_hero_of_a_player_who_returns_to_watching_disappears_for_the_others()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);
        Challenge(ada, bo);
        bo.Press(Key.Enter);
        ada.WaitInFight(() => SeeEachOther(ada, bo));

        SwitchTo(ada, "watch");
        ada.WaitInFight(() => ada.CanTap("fight"));

        bo.WaitInFight(() => !FindHero(ada, viewer: bo).Exists());
        bo.Tap("meleePlayers");
        bo.WaitForText("Watching");
    }

    /// <summary>
    /// Melee and free fight use the same arena. The free fight at 10:30 is announced at 10:27, so the melee closes
    /// then. At other times, players who fight can't leave at once.
    /// </summary>
    [Fact]
    public void The_melee_closes_even_for_fighters_when_a_free_fight_is_announced()
    {
        var ada = EnterMelee("Ada");
        JoinFight(ada);

        Scenario.AdvanceClockTo(10, 27);

        ada.WaitForTown();
    }

    /// <summary>A challenge opens a question in the games of both players.</summary>
    [Fact]
    public void Questions_about_a_duel_close_when_the_other_player_leaves()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);
        var cy = EnterMelee("Cy", slot: 2);
        ada.WaitInFight(() => ada.Shows("Bo") && ada.Shows("Cy"));

        const string QuestionToBo = "Ada challenges you";
        Challenge(ada, bo);
        Assert.True(bo.Shows(QuestionToBo));

        // Cy is about to challenge Ada.
        const string QuestionToCy = "Challenge Ada to a duel?";
        cy.TapInRow("Ada", "challenge");
        cy.WaitForText(QuestionToCy);

        Scenario.QuitGame(ada);
        bo.Wait(0.5f);

        Assert.False(bo.Shows(QuestionToBo));
        Assert.False(cy.Shows(QuestionToCy));

        // Bo is not in a duel.
        Assert.Equal(KQ_MeleeBattleType.Watch, bo.HeroInStage.m_eMeleeBattleType);
    }

    [Fact]
    public void After_a_reconnect_the_challenger_is_in_the_duel_only_if_it_still_takes_place()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);
        Challenge(ada, bo);

        // Bo accepts, but Ada is disconnected while his answer is on its way. So the service must send it again.
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        bo.Press(Key.Enter);
        bo.Wait(0.05f);
        Scenario.Disconnect(ada);
        bo.Wait(1);
        Scenario.Faults.Delay = TimeSpan.Zero;

        // After the reconnect, Ada has the answer, and both fight.
        ada.WaitInFight(() => ada.HeroInStage.m_eMeleeBattleType == KQ_MeleeBattleType.Battle);
        Assert.Equal(KQ_MeleeBattleType.Battle, bo.HeroInStage.m_eMeleeBattleType);

        // Ada ends the duel by returning to watching. The next reconnect must not bring her back into it.
        ada.Stage.OnMeleeWatch();
        Scenario.Disconnect(ada);
        ada.Wait(5);
        Assert.Equal(KQ_MeleeBattleType.Watch, ada.HeroInStage.m_eMeleeBattleType);
    }

    /// <summary>A reward costs 6,000 melee points. The player picks one of several cards.</summary>
    [Fact]
    public void Surplus_melee_points_remain_after_an_exchange_for_a_reward()
    {
        var ada = Scenario.StartInTown("Ada", level: 30);
        AddMeleePoints(ada, 6000 + 400);

        // The menu shows no more points than the reward costs.
        OpenMeleeMenu(ada);
        ada.WaitForText("6,000 / 6,000", frames: 3000);
        ada.Picture("menu");

        // Exchange the points, and pick the first card. Then Enter closes the cards.
        const string FirstCard = "key1";
        ada.WaitAndTap("meleeBox");
        ada.WaitAndTap(FirstCard, frames: 1200);
        ada.WaitFor(() => ada.CanTap("popup_mini_game_reward/close"));
        ada.Picture("cards");
        ada.Press(Key.Enter);

        ada.WaitFor(() => ada.CanTap("meleeBox") && ada.TextOf("meleePoints") == "400 / 6,000");

        ada.AssertSameDataAsService();
    }

    /// <summary>
    /// Players of several leagues fight together, and get rewards for their points. Each group of leagues has its own
    /// rewards.
    /// </summary>
    [Fact]
    public void The_melee_menu_shows_the_rewards_for_each_group_of_leagues()
    {
        var ada = Scenario.StartInTown("Ada", level: 30);
        OpenMeleeMenu(ada);
        ada.WaitForText("Bronze to Silver", frames: 3000);

        // The list begins with the player's own leagues, where the lowest reward needs 300 points.
        ada.WaitAndTap("meleeRewards");
        ada.WaitForText("300+ points");
        ada.Picture("rewards");

        // Each group has a button. The last one leads to the highest leagues, where the best reward is 50 odin.
        ada.Tap(ada.Widget("bands").FindAll<Button>().Last().Owner);
        ada.WaitForText("50");
        Assert.True(ada.Shows("Legend – Master"));

        // Players without points get nothing, so the list does not mention them.
        Assert.DoesNotContain("0+ points", ada.Texts);
    }

    /// <summary>The service sends the schedule of the free fights, which may take a while.</summary>
    [Fact]
    public void The_schedule_of_the_free_fights_opens_only_when_it_is_known()
    {
        var ada = Scenario.StartInTown("Ada", level: 30);
        OpenMeleeMenu(ada);
        ada.WaitForText("Next Free Fight at 10:30", frames: 3000);
        ada.WaitAndTap("meleeRewards");
        ada.WaitFor(() => ada.CanTap("schedule"));

        // Pretend that the schedule has not arrived yet.
        var resources = ada.InGame(() => KQ_ResMGR.a_inst);
        int[]? schedule = resources.a_iMeleeStart;
        resources.a_iMeleeStart = null;
        ada.Tap("schedule");
        ada.WaitForText("The schedule isn't available yet");

        // Now it has.
        resources.a_iMeleeStart = schedule;
        ada.Tap("schedule");
        ada.WaitFor(() => ada.Shows("10:30 – 10:40") && ada.Shows("Now or next"));
        ada.Picture("schedule");

        // Escape closes the schedule, and then the rewards.
        ada.PressEscape();
        ada.WaitFor(() => ada.CanTap("schedule"));
        ada.PressEscape();
        ada.WaitFor(() => ada.CanTap("meleeRewards"));
    }

    /// <summary>Free fights take ten minutes. Between them, the same button leads to the melee.</summary>
    [Fact]
    public void During_a_free_fight_the_button_for_the_melee_leads_to_the_free_fight()
    {
        var ada = ClickMeleeButtonDuringFreeFight("Ada");

        Assert.Equal(KQ_StageType.freefight, ada.Stage.a_eStageType);

        // Almost ten minutes are left. In a free fight, the clock "played" counts down.
        ada.WaitFor(() => ada.TextOf("played").StartsWith("00:09:5"));

        // Ada has an opponent: her shadow, which is a bot.
        ada.WaitForText("Shadow of Ada");
    }

    /// <summary>
    /// Before the game closes, it saves what the player has earned. But players who leave a free fight early earn
    /// nothing. If the game sent a request to save that, the service would refuse it, and an error would appear.
    /// </summary>
    [Fact]
    public void Closing_the_game_during_a_free_fight_shows_no_connection_error()
    {
        var ada = ClickMeleeButtonDuringFreeFight("Ada");

        ada.Client.RequestQuit();
        var saving = ada.InGame(() => ada.Stage.SubmitBeforeQuit()!);

        ada.WaitFor(() => saving.IsDone);
        Assert.True(ada.IsTextAbsent("text_key_error_connect"));
    }

    private static List<KQ_UnitBase> FindGolems(Player viewer) =>
        [.. viewer.Stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie())];

    private static void WaitForGolems(Player player, float seconds = 20) =>
        player.WaitInFight(() => FindGolems(player).Count == 3, seconds);

    private static void KillGolems(Player player)
    {
        FindGolems(player).ForEach(golem => HitDeadly(player.HeroInStage, golem));
        player.WaitInFight(() => FindGolems(player).Count == 0);
    }

    /// <summary>Presses the button "fight" or "watch", and agrees to the question.</summary>
    private static void SwitchTo(Player player, string button)
    {
        player.WaitAndTap(button);
        player.WaitForText("Switch between");
        player.Press(Key.Enter);
    }

    /// <summary>Lets a spectator join the fight when the golems are there.</summary>
    private static void JoinFight(Player player)
    {
        WaitForGolems(player);
        SwitchTo(player, "fight");
        player.WaitInFight(() => player.CanTap("watch"));
    }

    /// <summary>Challenges another player to a duel, and waits until they are asked.</summary>
    private static void Challenge(Player challenger, Player challenged)
    {
        challenger.WaitInFight(() => challenger.CanTap("challenge"));
        challenger.TapInRow(challenged.Account.a_strNickName, "challenge");
        challenger.WaitForText($"Challenge {challenged.Account.a_strNickName} to a duel?");
        challenger.Press(Key.Enter);
        challenged.WaitForText($"{challenger.Account.a_strNickName} challenges you");
    }

    /// <summary>Checks that the player's list of others contains only this one, who is watching.</summary>
    private static void AssertListsOnlySpectator(Player player, string spectator)
    {
        player.WaitInFight(() => player.CanTap("challenge"));
        Assert.True(player.Shows(spectator));
        Assert.True(player.Shows("Watching"));

        // The player counts too.
        Assert.Equal("Players: 2", player.TextOf("present"));
    }

    /// <summary>True if each player sees the hero of the other one.</summary>
    private static bool SeeEachOther(Player one, Player other) =>
        FindHero(other, viewer: one).Exists() && FindHero(one, viewer: other).Exists();

    /// <summary>Checks that the heroes are on opposite sides of the arena, and that both players see both.</summary>
    private static void AssertStandFaceToFace(Player left, Player right)
    {
        Assert.True(FindHero(left, viewer: right)!.Owner.Position.X < -2);
        Assert.True(FindHero(right, viewer: left)!.Owner.Position.X > 2);
        left.Step(30);
        Assert.True(left.SeesBothFighters);
        Assert.True(right.SeesBothFighters);
    }

    /// <summary>Waits in town for the beginning of a free fight, and clicks the melee button of the menu.</summary>
    private Player ClickMeleeButtonDuringFreeFight(string nickname)
    {
        var player = Scenario.StartInTown(nickname, level: 30);
        OpenMeleeMenu(player);
        Scenario.AdvanceClockTo(10, 30);
        player.WaitForText("The Free Fight is on!", frames: 3000);
        player.Picture("running");
        player.Tap("enterMelee");
        return player.WaitForStage();
    }

    /// <summary>Opens the melee menu without the help page of the first visit.</summary>
    private static void OpenMeleeMenu(Player player)
    {
        player.InGame(() => KQ_ResMGR.a_inst.a_CheckArenaExplanation = true);
        player.Tap("arena");
    }

    private void AddMeleePoints(Player player, int points)
    {
        long account = player.Account.a_lSerialNO;
        Scenario.InService(service => MeleeRewards.Melee(service, Account.FindById(service.Db, account)!, points));
    }

    private Player EnterMelee(string nickname, byte slot = 0) => Enter(StageIds.Melee, nickname, slot);
}
