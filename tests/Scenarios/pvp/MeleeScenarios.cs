using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Base class of tests with the event timetable of the service. The clock starts at ten past the hour.
/// </summary>
public abstract class MeleeCourt(bool hasResidents = false) : IDisposable
{
    protected const int Field = StageIds.Melee,
        FreeFight = StageIds.FreeFight;

    protected Scenario Scenario { get; } = new(setup: new ServiceSetup { Timetable = true, Residents = hasResidents });

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Scenario.Dispose();
    }

    protected static KQ_CharacterCtrl Own(Player player) => player.Stage.a_vMainChar!;

    protected static KQ_CharacterCtrl? Sees(Player viewer, Player other) => Sees(viewer, other.Account.a_lSerialNO);

    protected static KQ_CharacterCtrl? Sees(Player viewer, long id) => viewer.Stage.FindCHAR(id);

    protected static void Until(Player player, Func<bool> holds, float seconds = 20) =>
        player.WaitFor(holds, (int)(seconds / Player.FightFrame), Player.FightFrame);

    /// <summary>Reports a hit to the room, as a weapon would.</summary>
    protected static void Strike(KQ_UnitBase attacker, KQ_UnitBase target, int damage, float rate = 1) =>
        target.SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            (byte)attacker.m_eUnitTYPE,
            attacker.m_lUnitID,
            damage,
            attacker.m_btTEAM,
            null,
            null,
            rate,
            false
        );

    protected static void AwaitTown(Player player) =>
        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_SquareUI && !KQ_ResMGR.a_inst.a_bIsSwitching,
            Player.FramesToAScene
        );

    /// <summary>
    /// Enters the stage directly, and sets the hero's league range, which the menu would normally do. Automatic play is
    /// off, so that the hero stands still.
    /// </summary>
    protected Player Enter(
        int stage,
        string nickname,
        byte slot = 0,
        int tickets = 0,
        Action<Hero, Ledger>? prepare = null
    )
    {
        var player = Scenario.StartHero(level: 30, nickname: nickname, slot: slot, prepare: (hero, ledger) =>
        {
            prepare?.Invoke(hero, ledger);
            ledger.Pay(KQ_ResourceType.free_fight_buff_ticket, tickets);
            ledger.Pay(KQ_ResourceType.odin, 20);
        });
        var hero = player.Account.GetCharacterDB()!;
        (hero.a_eMeleeLeagueMin, hero.a_eMeleeLeagueMax) = (KQ_ArenaLeagueType.Bronze, KQ_ArenaLeagueType.Silver);
        hero.a_eAutoType = KQ_AutoPlayType.none;
        player.EnterStage(stage);
        Until(player, () => player.CanTap("pause"));
        return player;
    }
}

public sealed class MeleeScenarios : MeleeCourt
{
    [Fact]
    public void Spectators_can_join_the_fight_and_return_to_watching_unless_they_are_hit()
    {
        var ada = Enter(Field, "Ada");
        Until(ada, () => Golems(ada).Count == 3);
        Assert.False(ada.Stage.m_vCamera3D!.Owner.Get<Camera>()!.Sees(Own(ada).Owner.Layer));
        ada.WaitForText("No one else is here");
        ada.Picture("watching");

        Choose(ada, "fight");
        Assert.True(ada.Stage.m_vCamera3D!.Owner.Get<Camera>()!.Sees(Own(ada).Owner.Layer));
        ada.Fight(() => Golems(ada).Exists(golem => golem.a_iHP < golem.a_iMaxHP), 20);
        ada.Picture("sparring");
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        Golems(ada).ForEach(golem => Strike(Own(ada), golem, golem.a_iMaxHP));
        Until(ada, () => Golems(ada).Count == 0);
        float fell = Time.UnscaledNow;
        Until(ada, () => Golems(ada).Count == 3, 30);
        Assert.InRange(Time.UnscaledNow - fell, 19, 27);

        long odin = ada.Account.a_lOdin;
        Strike(Golems(ada)[0], Own(ada), Own(ada).a_iMaxHP);
        Until(ada, () => ada.CanTap("revive"));
        ada.Picture("fallen", 1.2f);
        ada.Tap("revive");
        Until(ada, () => !Own(ada).IsDie() && ada.CanTap("watch"));
        Assert.Equal(odin, ada.Account.a_lOdin);

        Choose(ada, "watch");
        ada.WaitForText("You'll become a spectator");
        Strike(Golems(ada)[0], Own(ada), 1);
        Until(ada, () => ada.CanTap("watch"));
        Assert.Equal(KQ_MeleeBattleType.Battle, Own(ada).m_eMeleeBattleType);
        Choose(ada, "watch");
        Until(ada, () => ada.CanTap("fight"));

        ada.Back();
        Until(ada, () => ada.CanTap("exit"));
        ada.Picture("paused");
        ada.Tap("exit");
        AwaitTown(ada);
        ada.AssertInSync();
    }

    [Fact]
    public void Death_closes_the_question_whether_to_watch_and_Escape_returns_a_dead_hero_to_town()
    {
        var ada = Enter(Field, "Ada");
        Until(ada, () => Golems(ada).Count == 3);
        Choose(ada, "fight");
        Until(ada, () => ada.CanTap("watch"));
        ada.Tap("watch");
        ada.WaitForText("Switch between");
        Strike(Golems(ada)[0], Own(ada), Own(ada).a_iMaxHP);
        Until(ada, () => ada.CanTap("revive"));
        ada.Back();
        AwaitTown(ada);
    }

    [Fact]
    public void The_gamepads_Select_button_switches_between_watching_and_fighting()
    {
        var ada = Enter(Field, "Ada");
        Until(ada, () => Golems(ada).Count == 3);
        foreach (string other in (string[])["watch", "fight"])
        {
            ada.Press(Key.PadSelect);
            ada.WaitForText("Switch between");
            ada.Press(Key.PadSelect);
            Until(ada, () => ada.CanTap(other));
            ada.Picture(other);
        }
    }

    [Fact]
    public void Maintenance_announced_in_a_melee_restarts_the_game_on_leaving()
    {
        var ada = Enter(Field, "Ada");
        Scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");
        ada.Back();
        ada.WaitAndTap("exit");
        ada.RunTo(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void A_hit_or_Escape_cancels_the_countdown_for_leaving_and_it_can_be_started_again()
    {
        var ada = Enter(Field, "Ada");
        Until(ada, () => Golems(ada).Count == 3);
        Choose(ada, "fight");
        Until(ada, () => ada.CanTap("watch"));
        ada.Back();
        ada.WaitAndTap("exit");
        ada.WaitForText("Leaving in");
        Strike(Golems(ada)[0], Own(ada), 1);
        Until(ada, () => ada.CanTap("exit"), 2);

        Golems(ada).ForEach(golem => Strike(Own(ada), golem, golem.a_iMaxHP));
        Until(ada, () => Golems(ada).Count == 0);
        ada.Tap("exit");
        ada.WaitForText("Leaving in");
        ada.Back();
        ada.WaitAndTap("exit");
        AwaitTown(ada);
    }

    [Fact]
    public void The_renewal_card_triples_the_health_recovered_at_rest()
    {
        const int renewal = 103;
        var ada = Enter(Field, "Ada");
        Until(ada, () => Golems(ada).Count == 3);
        Choose(ada, "fight");
        Until(ada, () => ada.CanTap("watch"));
        Strike(Golems(ada)[0], Own(ada), Own(ada).a_iMaxHP / 2);
        Golems(ada).ForEach(golem => Strike(Own(ada), golem, golem.a_iMaxHP));
        Until(ada, () => Golems(ada).Count == 0);

        int plain = NextRecovery();
        Own(ada).a_vBuffCMD.AddBuff(renewal, 30, 0);

        Assert.Equal(3 * plain, NextRecovery());

        int NextRecovery()
        {
            int before = Own(ada).a_iHP;
            Until(ada, () => Own(ada).a_iHP > before);
            return Own(ada).a_iHP - before;
        }
    }

    [Fact]
    public void Only_an_accepted_challenge_starts_a_duel_and_the_free_fight_sends_both_to_town()
    {
        var (ada, bo) = (Enter(Field, "Ada"), Enter(Field, "Bo", slot: 1));
        Until(ada, () => ada.CanTap("challenge"));
        Assert.True(ada.Shows("Bo") && ada.Shows("Watching") && !Sees(ada, bo).Exists());
        ada.Picture("roster");

        long adaId = ada.Account.a_lSerialNO;
        bo.Stage.SendCC_MELEE_BATTLE_REQUEST_REPLY(adaId, true);
        Challenge();
        bo.Back();
        ada.WaitForText("Bo has declined");
        Assert.Equal(KQ_MeleeBattleType.Watch, Own(ada).m_eMeleeBattleType);

        Challenge();
        bo.Picture("challenged");
        bo.Press(Key.Enter);
        Until(ada, () => Sees(ada, bo).Exists() && Sees(bo, ada).Exists());
        Assert.True(Sees(bo, ada)!.Owner.Position.X < -2 && Sees(ada, bo)!.Owner.Position.X > 2);
        ada.Step(30);
        Assert.All([ada, bo], player => Assert.True(player.SeesBothFighters));
        ada.Tap("meleePlayers");
        ada.Picture("duel");

        var gone = Sees(ada, bo);
        Scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        Until(ada, () => !gone.Exists() && Sees(ada, bo).Exists() && Sees(bo, ada).Exists());
        ada.WaitForText("Fighting");

        Scenario.AdvanceTo(10, 27);
        AwaitTown(ada);
        AwaitTown(bo);

        void Challenge()
        {
            ada.WaitAndTap("challenge");
            ada.WaitForText("Challenge Bo to a duel?");
            ada.Press(Key.Enter);
            bo.WaitForText("Ada challenges you");
        }
    }

    [Fact]
    public void Challenge_messages_close_when_the_other_player_leaves()
    {
        var (ada, bo, cy) = (Enter(Field, "Ada"), Enter(Field, "Bo", slot: 1), Enter(Field, "Cy", slot: 2));
        Until(ada, () => ada.Shows("Bo") && ada.Shows("Cy"));
        ada.TapInRow("Bo", "challenge");
        ada.WaitForText("Challenge Bo to a duel?");
        ada.Press(Key.Enter);
        bo.WaitForText("Ada challenges you");
        cy.TapInRow("Ada", "challenge");
        cy.WaitForText("Challenge Ada to a duel?");
        Scenario.Quit(ada);
        bo.Wait(0.5f);

        Assert.Equal((false, false), (bo.Shows("Ada challenges you"), cy.Shows("Challenge Ada to a duel?")));
        Assert.Equal(KQ_MeleeBattleType.Watch, Own(bo).m_eMeleeBattleType);
    }

    [Fact]
    public void An_accepted_challenge_starts_the_duel_even_if_the_challenger_loses_the_connection()
    {
        var (ada, bo) = (Enter(Field, "Ada"), Enter(Field, "Bo", slot: 1));
        ada.WaitAndTap("challenge");
        ada.WaitForText("Challenge Bo to a duel?");
        ada.Press(Key.Enter);
        bo.WaitForText("Ada challenges you");
        Scenario.Faults.Delay = TimeSpan.FromMilliseconds(200);
        bo.Press(Key.Enter);
        bo.Wait(0.05f);
        Scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        bo.Wait(1);
        Scenario.Faults.Delay = TimeSpan.Zero;
        Until(ada, () => Own(ada).m_eMeleeBattleType == KQ_MeleeBattleType.Battle);
        Assert.Equal(KQ_MeleeBattleType.Battle, Own(bo).m_eMeleeBattleType);

        // A player who has returned to the audience is not called back into the duel after a reconnect.
        ada.Ask(() => ada.Stage).OnMeleeWatch();
        Scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        ada.Wait(5);
        Assert.Equal(KQ_MeleeBattleType.Watch, Own(ada).m_eMeleeBattleType);
    }

    [Fact]
    public void The_melee_menu_leads_to_the_schedule_the_rewards_and_the_current_fight()
    {
        var ada = Scenario.StartInTown("Ada", 30);
        long account = ada.Account.a_lSerialNO;
        Scenario.InService(service => MeleeRewards.Melee(service, Account.FindById(service.Db, account)!, 6400));
        KQ_ResMGR.a_inst.a_CheckArenaExplanation = true;
        ada.Tap("arena");
        ada.WaitForText("6,000 / 6,000", 3000);
        Assert.True(ada.Shows("Bronze to Silver") && ada.Shows("Next Free Fight at 10:30"));
        ada.Picture("menu");

        ada.WaitAndTap("meleeRewards");
        ada.WaitForText("300+ points");
        ada.Picture("rewards");
        ada.Tap(ada.Widget("bands").FindAll<Button>().Last().Owner);
        ada.WaitForText("50");
        Assert.True(ada.Shows("Legend – Master") && !ada.Texts.Contains("0+ points"));
        var known = ada.Ask(() => KQ_ResMGR.a_inst);
        (int[]? rounds, known.a_iMeleeStart) = (known.a_iMeleeStart, null);
        ada.Tap("schedule");
        ada.WaitForText("The schedule isn't available yet");
        known.a_iMeleeStart = rounds;
        ada.Tap("schedule");
        ada.WaitFor(() => ada.Shows("10:30 – 10:40") && ada.Shows("Up next"));
        ada.Picture("schedule");
        ada.Back();
        ada.WaitFor(() => ada.CanTap("schedule"));
        ada.Back();

        ada.WaitAndTap("meleeBox");
        ada.WaitAndTap("key1", 1200);
        ada.WaitFor(() => ada.CanTap("popup_mini_game_reward/close"));
        ada.Picture("cards");
        ada.Press(Key.Enter);
        ada.WaitFor(() => ada.CanTap("meleeBox") && ada.TextOf("meleePoints") == "400 / 6,000");
        ada.AssertInSync();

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

    private static List<KQ_UnitBase> Golems(Player player) =>
        [.. player.Stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie())];

    private static void Choose(Player player, string button)
    {
        player.WaitAndTap(button);
        player.WaitForText("Switch between");
        player.Press(Key.Enter);
    }
}
