using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// A veteran player that all test cases of a class share, because signing in takes longer than most of the cases.
/// </summary>
public sealed class SharedFighter : IDisposable
{
    private Player? player;

    public Scenario Scenario { get; } = new();

    /// <summary>Returns the player on the character screen, with exactly the given resources.</summary>
    public Player With(params (KQ_ResourceType Type, long Amount)[] wealth)
    {
        player ??= Scenario.StartHero(KQ_ResMGR.CharacterScene, level: 60);
        Scenario.Lockstep.Fate = static (_, _) => Mishap.None;
        player.InputQueue.ReactionSeconds = 0;
        player.WaitFor(static () => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.GoTo(KQ_ResMGR.CharacterScene);

        // Release all keys and touches that the previous test case may have left pressed.
        Array.ForEach(Enum.GetValues<Key>(), player.InputQueue.KeyUp);
        player.InputQueue.TouchUp(default);
        player.InputQueue.TouchUp(position: default, finger: 1);
        long account = player.Account.a_lSerialNO;
        Scenario.InService(service =>
            Scenario.SetAmounts(new Ledger(service, account, "scenario"), [(KQ_ResourceType.adv_point, 100), .. wealth])
        );
        player.InGame(() => player.Account.Start(player.Account.Load(null)));
        return player.WaitUntilIdle();
    }

    /// <summary>Returns the player in the given stage, with auto-play off and a human reaction time.</summary>
    public Player In(int stage, params (KQ_ResourceType Type, long Amount)[] wealth)
    {
        With(wealth).EnterStage(stage).Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        player!.WaitFor(() => player.CanTap("dodge"));
        player.RequireReactionTime();
        return player;
    }

    public void Dispose() => Scenario.Dispose();
}
