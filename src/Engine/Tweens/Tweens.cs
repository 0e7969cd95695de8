namespace Orvane.Engine;

/// <summary>Moves all tweens of the client in every frame.</summary>
internal sealed class Tweens
{
    private readonly List<Tween> shownTweens = [];
    private readonly List<TweenPlayer> activePlayers = [];
    private float secondsForFixedSteps;

    private static Tweens State => Client.State<Tweens>();

    /// <summary>Adds a tween, which stays in the list until it is hidden.</summary>
    public static void Add(Tween tween)
    {
        if (tween.IsListed)
            return;
        State.shownTweens.Add(tween);
        tween.IsListed = true;
    }

    /// <summary>Checks in every frame whether the player's tweens have ended.</summary>
    public static void Watch(TweenPlayer player)
    {
        if (!State.activePlayers.Contains(player))
            State.activePlayers.Add(player);
    }

    /// <summary>Moves all tweens for this frame, and then checks which players have finished.</summary>
    public static void Step()
    {
        var state = State;
        state.AdvanceTweens();

        foreach (var tween in state.shownTweens)
            tween.IsListed = tween.IsShown;
        state.shownTweens.RemoveAll(static tween => !tween.IsListed);

        // A callback can start more players, which are checked in the next frame.
        int playerCount = state.activePlayers.Count;
        for (int i = 0; i < playerCount; i++)
            state.activePlayers[i].FinishIfDone();
        state.activePlayers.RemoveAll(static player => !player.IsPlaying);
    }

    /// <summary>Plays each tween for the time of its own clock: game time, real time or fixed steps.</summary>
    private void AdvanceTweens()
    {
        secondsForFixedSteps += Time.Delta;
        float fixedSeconds = MathF.Floor(secondsForFixedSteps / Time.FixedDelta) * Time.FixedDelta;
        secondsForFixedSteps -= fixedSeconds;

        // A callback of a tween that ends can start others. They have their first step in the next frame.
        int tweenCount = shownTweens.Count;
        for (int i = 0; i < tweenCount; i++)
        {
            var tween = shownTweens[i];
            float seconds = tween.IgnoresTimeScale ? Time.UnscaledDelta : Time.Delta;
            if (tween.InFixedStep)
                seconds = fixedSeconds;

            try
            {
                tween.Advance(seconds);
            }
            catch (Exception failure)
            {
                Log.Error($"The step of {tween} failed", failure);
            }
        }
    }
}
