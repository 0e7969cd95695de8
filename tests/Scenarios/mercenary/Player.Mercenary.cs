namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_MercenaryData MercenaryData => Account.GetCharacterDB()!.a_vMercenaryData;

    /// <summary>True from the start of a training until its score is saved.</summary>
    public bool HasUnsavedTraining
    {
        get => InGame(() => KQ_ResMGR.a_inst.a_bMainGame);
        set => InGame(() => KQ_ResMGR.a_inst.a_bMainGame = value);
    }

    public KQ_MiniGameCtrl Training => Town.a_vMiniGameCtrl!;

    public Player OpenMercenaryMenu()
    {
        TapSideButton("mercenaryOff");
        WaitFor(() => CanTap("command") && !HasRunningCall);
        Wait(0.3f);
        return this;
    }

    public Player RegisterAsMercenary(string scope = "everybody")
    {
        OpenMercenaryMenu().Tap(scope);
        Tap("register");
        WaitFor(() => Find("training") != null);
        Wait(0.4f);
        return this;
    }

    /// <summary>Enters the trial and invites the mercenary with the given name, who follows.</summary>
    public Player EnterAndHire(int trial, Player mercenary, string name)
    {
        EnterStage(trial).WaitAndTap("invitePlayers");
        WaitFor(() => Texts.Contains(name));
        mercenary.EnterStageBy(trial, () => TapInRow(name, "invite"));
        return this;
    }

    public Player OpenTraining()
    {
        WaitFor(() => CanTap("more"));
        TapSideButton("training");
        Wait(0.4f);
        return this;
    }

    public Player StartTraining()
    {
        Press(Key.Enter);
        WaitFor(() => Training.a_bIsPlaying);
        return this;
    }

    /// <summary>
    /// Plays the training until the condition is met. Hits each target when its ring reaches the goal, except for the
    /// empty boxes.
    /// </summary>
    public Player TrainUntil(Func<bool> done)
    {
        WaitFor(
            () =>
            {
                if (
                    Training.a_vItemCtrls.FirstOrDefault(lane =>
                        lane is { a_bShown: true, a_vTargetScale.X: > 0.94f }
                    ) is
                    { a_vIconData.a_eIconType: not KQ_ItemIconType.Empty } due
                )
                {
                    Press(Key.Digit1 + due.a_iIndex);
                }
                return done();
            },
            frames: 20_000
        );
        return this;
    }
}
