namespace Orvane.Scenarios;

// One round of each mode, in the order of the day's timetable.
public sealed partial class FullPlaythroughScenario
{
    /// <summary>A second player, for the modes that need two.</summary>
    private Player bo = null!;

    private IEnumerable<KQ_UnitBase> LivingMonsters =>
        ada.Stage.a_dicUNIT.Values.Where(unit => unit.a_vSpawnData != null && !unit.IsDie());

    private void BoostedStage()
    {
        // Use an item that raises the gold of this stage.
        OpenStage(12);
        Tap("goldBoost/slot");
        EnterStage(() => Tap("start"));
        Win();
        Tap("lobby");
    }

    private void DailyDungeon()
    {
        OpenForTheFirstTime("daily", help: "daily.html");

        // Each day has another element.
        var elementOfToday = KQ_DayDungeonCtrl.GetElementType(Hero.GetTodayReward());
        Tap("dailyElements", $"{elementOfToday}".ToLowerInvariant());

        Tap("easy", "dailyRate", "rate1");
        EnterStage(() => Tap("dailyStart"));
        Win();
        Tap("lobby");
    }

    private void Tower()
    {
        OpenForTheFirstTime("kaya", help: "kaya.html");
        EnterStage(() => ada.Press(Key.Enter));
        Win();
        Tap("lobby");
    }

    private void PartyRaid()
    {
        Tap("raid");
        OpenForTheFirstTime("partyRaid", help: "raid.html");

        // Choose a reward and two companions.
        Tap("card3", "raidCompanion1", "invite", "raidCompanion2", "invite");
        EnterStage(() => ada.Press(Key.Enter));
        Win();

        // Escape closes the popups above the result.
        EscapeUntil(() => ada.CanTap("lobby"));
        Tap("lobby");
    }

    private void Arena()
    {
        OpenForTheFirstTime("arena", help: "arena.html");
        EnterStage(() => Tap("arenaStart"));
        ada.WaitForDuel().TurnOnAutoPlayAndFight().WaitForDuelResult();
        Tap("done");
    }

    private void Territory()
    {
        // Choose the strongest companions for the battle.
        TapSideButton("territory");
        Tap("ready", "byRating");
        EnterStage(() => Tap("startBattle"));
        ada.TurnOnAutoPlayAndFight();

        // The battle leads to the guild, because its territory is at stake.
        Tap("lobby");
        ada.WaitForScene(KQ_Constant.m_strSceneGuild);
        EscapeToTown();
    }

    private void Melee()
    {
        scenario.AdvanceClockTo(12, 10);
        Tap("arena");
        EnterStage(() => Tap("enterMelee"));

        // Leave the safe area.
        Tap("fight");
        ada.ConfirmMessageBox("Switch between");

        // Kill all monsters of one wave, because a hit would cancel the countdown for leaving.
        ada.TurnOnAutoPlayAndFight(() => LivingMonsters.Any());
        ada.TurnOnAutoPlayAndFight(() => !LivingMonsters.Any());
        LeaveField();
    }

    private void FreeFight()
    {
        scenario.AdvanceClockTo(12, 31);
        Tap("arena");
        EnterStage(() => Tap("enterMelee"));
        ada.TurnOnAutoPlayAndFight(() => ada.Stage.a_vMainChar!.a_iFreeFightPoint > 0);

        // Its end shows the reward.
        scenario.AdvanceClockTo(12, 40);
        Tap("claim");
    }

    private void Battlefield()
    {
        scenario.AdvanceClockTo(13, 10);
        OpenForTheFirstTime("battlefield", help: "battlefield.html");
        EnterStage(() => Tap("fieldEnter"));
        ada.TurnOnAutoPlayAndFight(() => ada.Stage.a_vMainChar!.a_iMonsterKILL > 2);
        LeaveField();
    }

    private void Trial()
    {
        scenario.AdvanceClockTo(14);
        OpenForTheFirstTime("valor", help: "suppression.html");
        Tap("level0");
        EnterStage(() => Tap("trialStart"));

        // Fight until there is something to collect.
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        ada.TurnOnAutoPlayAndFight(() => ada.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0);
        LeaveField();

        // Collect it in town.
        ada.ArriveInTown();
        Tap("valorRewards", "free");
        ada.ConfirmMessageBox("Collect now?");
        ada.ConfirmMessageBox("Drops collected.");
    }

    private void Plunder()
    {
        scenario.AdvanceClockTo(18, 5);
        Tap("plunder");
        EnterStage(() => Tap("attack"));
        ada.TurnOnAutoPlayAndFight(() => LivingMonsters.Any(unit => unit.a_iHP < unit.a_iMaxHP));
        LeaveField();
    }

    private void Duels()
    {
        // Only Ada's game shows what new players see.
        scenario.AutomaticPopups = AutomaticPopups.Nothing;
        bo = scenario.StartInTown("Bo", 45);
        scenario.AutomaticPopups = AutomaticPopups.Everything;

        // Fight against a copy of Bo's hero, which needs no answer from Bo.
        ChallengeBo("duelCopy");
        EnterStage(() => { });
        ada.WaitForDuel().TurnOnAutoPlayAndFight().WaitForDuelResult();
        Tap("done");

        // Fight against Bo.
        ChallengeBo("duelLive");
        EnterStage(() => bo.ConfirmMessageBox("Ada challenges you"));
        ada.WaitForDuel().TurnOnAutoPlayAndFight().WaitForDuelResult();
        Tap("done");
        bo.WaitForDuelResult().Tap("done");
        bo.ArriveInTown().AssertSameDataAsService();
    }

    private void ChallengeBo(string button)
    {
        long idOfBo = bo.Account.a_lSerialNO;
        ada.ArriveInTown().WaitFor(() => ada.Town.FindCHAR(idOfBo).Exists());

        // The unfolded buttons on the right may cover the other player.
        ada.Town.FoldRightGroup(true);
        ada.TapAt(ada.WaitUntilIdle().ScreenPositionOf(ada.Town.FindCHAR(idOfBo)!));
        Tap(button);
        ada.TapButton("text_key_ui_ok");
    }

    private void LiveRaid()
    {
        // Both players meet in the waiting room.
        Tap("raid", "liveRaid");
        bo.OpenTownWindow("raid", "popup_raid_select").Tap("liveRaid");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_RealTimeRaidUI { a_vDicCHARs.Count: 2 }, Player.FramesToAScene);

        Tap("startRaid");
        EnterStage(() => ada.ConfirmMessageBox("with 2 players"));

        // The raid goes on without Bo.
        scenario.QuitGame(bo);
        Win();
        Tap("exit");
    }

    /// <summary>Opens a menu for the first time, which also shows its help page, and closes that page.</summary>
    private void OpenForTheFirstTime(string button, string help)
    {
        Tap(button);
        ada.CloseHelp(help);
    }

    /// <summary>Does something that leads into a stage, and waits until the player can act there.</summary>
    private void EnterStage(Action press)
    {
        press();
        ada.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true },
            Player.FramesToAScene,
            Player.FightFrameSeconds
        );
        playedModes.Add(ada.Stage.a_eStageType);
    }

    /// <summary>Lets the hero fight to the end of the stage. Fails unless that is a victory.</summary>
    private void Win()
    {
        ada.TurnOnAutoPlayAndFight();
        Assert.InRange(ada.Stage.a_vResultUI!.a_eResult, KQ_StageResult.Perfect, KQ_StageResult.NotBad);
    }

    /// <summary>Leaves a stage that has no end of its own.</summary>
    private void LeaveField()
    {
        EscapeUntil(() => ada.CanTap("exit"));
        Tap("exit");
    }
}
