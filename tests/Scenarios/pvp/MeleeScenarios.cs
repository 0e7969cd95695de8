using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the melee. Players arrive as spectators, whom nobody sees or hits. They can join the fight against three
/// golems, or challenge each other to a duel.
/// </summary>
public sealed class MeleeScenarios : MeleeTest
{
    /// <summary>
    /// Players arrive in a melee as spectators, whom nobody sees or hits. They can join the fight against three golems.
    /// </summary>
    [Fact]
    public void Spectators_can_join_the_fight_and_return_to_watching_unless_they_are_hit()
    {
        // Spectators don't even see their own hero.
        var ada = EnterMelee("Ada");
        WaitForGolems(ada);
        Assert.False(SeesOwnHero());
        ada.WaitForText("No one else is here");
        ada.Picture("watching");

        // Ada joins the fight, and hits a golem.
        SwitchTo(ada, "fight");
        Assert.True(SeesOwnHero());
        ada.Fight(() => FindGolems(ada).Exists(golem => golem.a_iHP < golem.a_iMaxHP), seconds: 20);
        ada.Picture("sparring");
        ada.StopAutoPlay();

        // New golems appear some 20 seconds after the old ones have died.
        KillGolems(ada);
        float timeOfDeath = Time.UnscaledNow;
        WaitForGolems(ada, seconds: 30);
        Assert.InRange(Time.UnscaledNow - timeOfDeath, 19, 27);

        // A revival is free.
        long oldOdin = ada.Account.a_lOdin;
        HitDeadly(FindGolems(ada)[0], ada.HeroInStage);
        ada.WaitInFight(() => ada.CanTap("revive"));
        ada.Picture("fallen", afterSeconds: 1.2f);
        ada.Tap("revive");
        ada.WaitInFight(() => !ada.HeroInStage.IsDie() && ada.CanTap("watch"));
        Assert.Equal(oldOdin, ada.Account.a_lOdin);

        // The player wants to watch again. That takes a few seconds, and a hit interrupts it.
        SwitchTo(ada, "watch");
        ada.WaitForText("You'll become a spectator");
        Hit(FindGolems(ada)[0], ada.HeroInStage, damage: 1);
        ada.WaitInFight(() => ada.CanTap("watch"));
        Assert.Equal(KQ_MeleeBattleType.Battle, ada.HeroInStage.m_eMeleeBattleType);

        // The second attempt succeeds. Spectators can leave at once.
        SwitchTo(ada, "watch");
        ada.WaitInFight(() => ada.CanTap("fight"));
        ada.Back();
        ada.WaitInFight(() => ada.CanTap("exit"));
        ada.Picture("paused");
        ada.Tap("exit");
        ada.WaitForTown().AssertInSync();

        bool SeesOwnHero() => ada.Stage.m_vCamera3D!.Owner.Get<Camera>()!.Sees(ada.HeroInStage.Owner.Layer);
    }

    /// <summary>Players of a melee can fight or watch.</summary>
    [Fact]
    public void Death_closes_the_question_whether_to_watch_and_Escape_returns_a_dead_hero_to_town()
    {
        var ada = EnterMelee("Ada");
        JoinFight(ada);

        // The player is asked whether to watch instead of fighting.
        ada.Tap("watch");
        ada.WaitForText("Switch between");

        // The hero dies. Now there is only the window that offers a revival, which Escape declines.
        HitDeadly(FindGolems(ada)[0], ada.HeroInStage);
        ada.WaitInFight(() => ada.CanTap("revive"));

        ada.Back();
        ada.WaitForTown();
    }

    /// <summary>Players of a melee arrive as spectators.</summary>
    [Fact]
    public void The_gamepads_Select_button_switches_between_watching_and_fighting()
    {
        var ada = EnterMelee("Ada");
        WaitForGolems(ada);

        // A spectator can tap "fight", and a fighter "watch".
        PressSelectTwice();
        ada.WaitInFight(() => ada.CanTap("watch"));
        ada.Picture("watch");
        PressSelectTwice();
        ada.WaitInFight(() => ada.CanTap("fight"));
        ada.Picture("fight");

        // The first press opens the question, and the second one agrees.
        void PressSelectTwice()
        {
            ada.Press(Key.PadSelect);
            ada.WaitForText("Switch between");
            ada.Press(Key.PadSelect);
        }
    }

    /// <summary>The service announces that it will be restarted for maintenance.</summary>
    [Fact]
    public void Maintenance_announced_in_a_melee_restarts_the_game_on_leaving()
    {
        var ada = EnterMelee("Ada");
        Scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");

        // Leave by the pause menu.
        ada.Back();
        ada.WaitAndTap("exit");

        // The game goes back to its start screen, and not to the town.
        ada.RunTo(KQ_ResMGR.StartScene);
    }

    /// <summary>Players who fight in a melee have to wait for some seconds before they can leave it.</summary>
    [Fact]
    public void A_hit_or_Escape_cancels_the_countdown_for_leaving_and_it_can_be_started_again()
    {
        var ada = EnterMelee("Ada");
        JoinFight(ada);

        // A hit cancels the countdown.
        ada.Back();
        ada.WaitAndTap("exit");
        ada.WaitForText("Leaving in");
        Hit(FindGolems(ada)[0], ada.HeroInStage, damage: 1);
        ada.WaitInFight(() => ada.CanTap("exit"), seconds: 2);

        // Now Ada cancels it herself, with Escape. The golems are dead, so that no other hit can do that.
        KillGolems(ada);
        ada.Tap("exit");
        ada.WaitForText("Leaving in");
        ada.Back();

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

    /// <summary>
    /// Players arrive in a melee as spectators, and can challenge each other to a duel. The melee makes room for the
    /// free fight, which takes place every hour.
    /// </summary>
    [Fact]
    public void Only_an_accepted_challenge_starts_a_duel_and_the_free_fight_sends_both_to_town()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);

        // Ada sees Bo in the list, but not on the field, because Bo is a spectator.
        ada.WaitInFight(() => ada.CanTap("challenge"));
        Assert.True(ada.Shows("Bo"));
        Assert.True(ada.Shows("Watching"));
        Assert.False(FindHero(bo, viewer: ada).Exists());
        ada.Picture("roster");

        // Bo's game accepts a challenge that Ada has not sent yet. This must not start a duel later, when Bo declines.
        long adasAccount = ada.Account.a_lSerialNO;
        bo.Stage.SendCC_MELEE_BATTLE_REQUEST_REPLY(adasAccount, bBattle: true);
        Challenge(ada, bo);
        bo.Back();
        ada.WaitForText("Bo has declined");
        Assert.Equal(KQ_MeleeBattleType.Watch, ada.HeroInStage.m_eMeleeBattleType);

        // Bo accepts the second challenge. They begin on opposite sides, and both see the whole duel.
        Challenge(ada, bo);
        bo.Picture("challenged");
        bo.Press(Key.Enter);
        ada.WaitInFight(() => SeeEachOther(ada, bo));
        Assert.True(FindHero(ada, viewer: bo)!.Owner.Position.X < -2);
        Assert.True(FindHero(bo, viewer: ada)!.Owner.Position.X > 2);
        ada.Step(30);
        Assert.True(ada.SeesBothFighters);
        Assert.True(bo.SeesBothFighters);
        ada.Tap("meleePlayers");
        ada.Picture("duel");

        // The duel goes on after Bo has lost the connection for a moment.
        var oldHeroOfBo = FindHero(bo, viewer: ada);
        Scenario.Disconnect(bo);
        ada.WaitInFight(() => !oldHeroOfBo.Exists() && SeeEachOther(ada, bo));
        ada.WaitForText("Fighting");

        // The melee closes when the free fight is announced.
        Scenario.AdvanceTo(10, 27);
        ada.WaitForTown();
        bo.WaitForTown();

        static bool SeeEachOther(Player one, Player other) =>
            FindHero(other, viewer: one).Exists() && FindHero(one, viewer: other).Exists();
    }

    /// <summary>Players of a melee watch until they join the fight or accept a challenge.</summary>
    [Fact]
    public void Challenge_messages_close_when_the_other_player_leaves()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);
        var cy = EnterMelee("Cy", slot: 2);
        ada.WaitInFight(() => ada.Shows("Bo") && ada.Shows("Cy"));

        // Ada has challenged Bo, and Cy is about to challenge Ada.
        ada.TapInRow("Bo", "challenge");
        ada.WaitForText("Challenge Bo to a duel?");
        ada.Press(Key.Enter);
        bo.WaitForText("Ada challenges you");
        cy.TapInRow("Ada", "challenge");
        cy.WaitForText("Challenge Ada to a duel?");

        // Ada closes the game. Both questions disappear, and Bo is still a spectator.
        Scenario.Quit(ada);
        bo.Wait(0.5f);

        Assert.True(bo.Hides("text_key_ui_format_melee_fight_msg"));
        Assert.True(cy.Hides("text_key_ui_melee_battle_msg"));
        Assert.Equal(KQ_MeleeBattleType.Watch, bo.HeroInStage.m_eMeleeBattleType);
    }

    /// <summary>Players of a melee watch until they join the fight or accept a challenge.</summary>
    [Fact]
    public void An_accepted_challenge_starts_the_duel_even_if_the_challenger_loses_the_connection()
    {
        var ada = EnterMelee("Ada");
        var bo = EnterMelee("Bo", slot: 1);
        Challenge(ada, bo);

        // Ada is disconnected while Bo's answer is on its way.
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        bo.Press(Key.Enter);
        bo.Wait(0.05f);
        Scenario.Disconnect(ada);
        bo.Wait(1);
        Scenario.Faults.Delay = TimeSpan.Zero;

        // After the reconnect, both fight instead of watching.
        ada.WaitInFight(() => ada.HeroInStage.m_eMeleeBattleType == KQ_MeleeBattleType.Battle);
        Assert.Equal(KQ_MeleeBattleType.Battle, bo.HeroInStage.m_eMeleeBattleType);

        // Players who have returned to watching are not called back into the duel after a reconnect.
        ada.Ask(() => ada.Stage).OnMeleeWatch();
        Scenario.Disconnect(ada);
        ada.Wait(5);
        Assert.Equal(KQ_MeleeBattleType.Watch, ada.HeroInStage.m_eMeleeBattleType);
    }

    [Fact]
    public void The_melee_menu_leads_to_the_schedule_the_rewards_and_the_current_fight()
    {
        // The player has earned more points than one reward needs. The menu shows no more than that.
        const int PointsForReward = 6000;
        var ada = Scenario.StartInTown("Ada", level: 30);
        long account = ada.Account.a_lSerialNO;
        Scenario.InService(service =>
            MeleeRewards.Melee(service, Account.FindById(service.Db, account)!, PointsForReward + 400)
        );

        // Keep the help page of the first visit closed.
        KQ_ResMGR.a_inst.a_CheckArenaExplanation = true;
        ada.Tap("arena");
        ada.WaitForText("6,000 / 6,000", frames: 3000);
        Assert.True(ada.Shows("Bronze to Silver"));
        Assert.True(ada.Shows("Next Free Fight at 10:30"));
        ada.Picture("menu");

        // Look at the rewards for each group of leagues. Those of the highest leagues, to which the last button leads,
        // have other limits.
        ada.WaitAndTap("meleeRewards");
        ada.WaitForText("300+ points");
        ada.Picture("rewards");
        ada.Tap(ada.Widget("bands").FindAll<Button>().Last().Owner);
        ada.WaitForText("50");
        Assert.True(ada.Shows("Legend – Master"));
        Assert.DoesNotContain("0+ points", ada.Texts);

        // The schedule can only be opened when the service has sent it.
        var resources = ada.Ask(() => KQ_ResMGR.a_inst);
        int[]? schedule = resources.a_iMeleeStart;
        resources.a_iMeleeStart = null;
        ada.Tap("schedule");
        ada.WaitForText("The schedule isn't available yet");
        resources.a_iMeleeStart = schedule;
        ada.Tap("schedule");
        ada.WaitFor(() => ada.Shows("10:30 – 10:40") && ada.Shows("Up next"));
        ada.Picture("schedule");
        ada.Back();
        ada.WaitFor(() => ada.CanTap("schedule"));
        ada.Back();

        // Exchange the points for a reward. The player picks one of several cards.
        ada.WaitAndTap("meleeBox");
        ada.WaitAndTap("key1", frames: 1200);
        ada.WaitFor(() => ada.CanTap("popup_mini_game_reward/close"));
        ada.Picture("cards");
        ada.Press(Key.Enter);
        ada.WaitFor(() => ada.CanTap("meleeBox") && ada.TextOf("meleePoints") == "400 / 6,000");
        ada.AssertInSync();

        // During a free fight, the menu's button leads there. The round still takes almost ten minutes.
        Scenario.AdvanceTo(10, 30);
        ada.WaitForText("The Free Fight is on!");
        ada.Picture("running");
        ada.Tap("enterMelee");
        ada.WaitFor(
            () =>
                KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.freefight }
                && ada.Shows("Shadow of Ada"),
            3000
        );
        Assert.StartsWith("00:09:5", ada.TextOf("played"));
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

    /// <summary>Challenges the only other player to a duel, and waits until they are asked.</summary>
    private static void Challenge(Player challenger, Player challenged)
    {
        challenger.WaitAndTap("challenge");
        challenger.WaitForText($"Challenge {challenged.Account.a_strNickName} to a duel?");
        challenger.Press(Key.Enter);
        challenged.WaitForText($"{challenger.Account.a_strNickName} challenges you");
    }

    private Player EnterMelee(string nickname, byte slot = 0) => Enter(StageIds.Melee, nickname, slot);
}
