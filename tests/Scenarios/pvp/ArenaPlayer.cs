namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_CharacterCtrl Opponent => Ask(() => Stage.GetArenaReadyChar(Account.a_lSerialNO)!);

    public bool SeesBothFighters =>
        Ask(() =>
            new[] { Stage.a_vMainChar!, Opponent }
                .Select(fighter => Camera.Main!.WorldToViewport(fighter.Owner.Position))
                .All(spot => spot is { X: > 0.1f and < 0.9f, Y: > 0.1f and < 0.9f, Z: > 0 })
        );

    public bool StandsBeforeOpponent =>
        Ask(() =>
            Camera.Main!.WorldToViewport(Stage.a_vMainChar!.Owner.Position).Y
            < Camera.Main.WorldToViewport(Opponent.Owner.Position).Y
        );

    /// <summary>Opens the arena menu without the help page of the first visit.</summary>
    public Player OpenArena()
    {
        Ask(() => KQ_ResMGR.a_inst.a_CheckArenaExplanation = true);
        Town.ArenaPrepareBegin();
        WaitFor(() => Find("arenaLeague/standing") != null);
        Wait(0.3f);
        return this;
    }

    /// <summary>Returns when a new duel is playable.</summary>
    public Player ReachTheRing()
    {
        WaitFor(
            () =>
                KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true, a_vResultUI: null } stage
                && stage.CanPlay(),
            FramesToAScene,
            FightFrame
        );
        Step(2);
        return this;
    }

    /// <summary>Ends a duel against a copy of another player, and waits for the result.</summary>
    public Player EndMatch(bool won)
    {
        ReachTheRing().Stage.EndDuel(won, Stage);
        return AwaitVerdict();
    }

    public Player AwaitVerdict()
    {
        // The mission call follows the result call, so wait until no call has been running for some frames.
        int idle = 0;
        WaitFor(
            () => (idle = Account.m_bAPIProcess || Find("done") == null ? 0 : idle + 1) > 10 && CanTap("done"),
            FramesToAScene,
            FightFrame
        );
        return this;
    }

    public void GiveUp()
    {
        Back();
        WaitForText("Give up?");
        Picture("give_up");
        Tap("yield");
    }
}
