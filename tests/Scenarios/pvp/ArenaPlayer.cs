namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_CharacterCtrl Opponent => InGame(() => Stage.GetArenaReadyChar(Account.a_lSerialNO)!);

    /// <summary>True if both fighters of a duel are well inside the picture.</summary>
    public bool SeesBothFighters =>
        InGame(() =>
            new[] { Stage.a_vMainChar!, Opponent }
                .Select(fighter => Camera.Main!.WorldToViewport(fighter.Owner.Position))
                .All(position => position is { X: > 0.1f and < 0.9f, Y: > 0.1f and < 0.9f, Z: > 0 })
        );

    /// <summary>True if the player's own hero is nearer to the camera than the opponent.</summary>
    public bool StandsBeforeOpponent =>
        InGame(() =>
            Camera.Main!.WorldToViewport(Stage.a_vMainChar!.Owner.Position).Y
            < Camera.Main.WorldToViewport(Opponent.Owner.Position).Y
        );

    /// <summary>
    /// Opens the arena menu without the help page of the first visit. Returns at once, while its data is still loading.
    /// </summary>
    public void BeginToOpenArena()
    {
        InGame(() => KQ_ResMGR.a_inst.a_CheckArenaExplanation = true);
        Town.ArenaPrepareBegin();
    }

    /// <summary>Opens the arena menu, and waits until it shows the player's standing.</summary>
    public Player OpenArena()
    {
        BeginToOpenArena();
        WaitFor(() => Find("arenaLeague/standing") != null);
        Wait(0.3f);
        return this;
    }

    /// <summary>Presses the start button of the arena menu, and waits until the search for an opponent runs.</summary>
    public Player SearchForOpponent()
    {
        WaitAndTap("arenaStart");
        WaitForText("Looking for an opponent");
        return this;
    }

    /// <summary>Closes the arena menu with Escape.</summary>
    public void CloseArena()
    {
        PressEscape();
        WaitFor(() => Find("arenaLeague") == null);
    }

    /// <summary>Waits until a new duel has begun and the player can fight.</summary>
    public Player WaitForDuel()
    {
        WaitFor(
            () =>
                KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true, a_vResultUI: null } stage
                && stage.CanPlay(),
            FramesToAScene,
            FightFrameSeconds
        );
        Step(2);
        return this;
    }

    /// <summary>Ends a duel against a copy of another player, and waits for the result.</summary>
    public Player EndMatch(bool won)
    {
        WaitForDuel().Stage.EndDuel(won, Stage);
        return WaitForDuelResult();
    }

    public Player WaitForDuelResult()
    {
        // The mission call follows the result call, so wait until no call has been running for some frames.
        int idle = 0;
        WaitFor(
            () => (idle = HasRunningCall || Find("done") == null ? 0 : idle + 1) > 10 && CanTap("done"),
            FramesToAScene,
            FightFrameSeconds
        );
        return this;
    }

    public void GiveUp()
    {
        PressEscape();
        WaitForText("Give up?");
        Picture("give_up");
        Tap("yield");
    }
}
