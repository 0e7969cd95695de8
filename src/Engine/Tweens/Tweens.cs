namespace Orvane.Engine;

/// <summary>The client's tweens that are shown, and their step of the frame.</summary>
internal sealed class Tweens
{
    private readonly List<Tween> shown = [];
    private readonly List<TweenPlayer> players = [];
    private float towardsFixedStep;

    private static Tweens Own => Client.State<Tweens>();

    public static void Add(Tween tween)
    {
        if (!tween.IsListed)
            Own.shown.Add(tween);
        tween.IsListed = true;
    }

    public static void Watch(TweenPlayer player)
    {
        if (!Own.players.Contains(player))
            Own.players.Add(player);
    }

    public static void Step()
    {
        var own = Own;
        own.towardsFixedStep += Time.Delta;
        float fixedSeconds = MathF.Floor(own.towardsFixedStep / Time.FixedDelta) * Time.FixedDelta;
        own.towardsFixedStep -= fixedSeconds;

        // What an ending tween starts has its first step in the next frame.
        for (int i = 0, count = own.shown.Count; i < count; i++)
        {
            var tween = own.shown[i];
            try
            {
                tween.Advance(
                    tween.InFixedStep ? fixedSeconds
                    : tween.IgnoresTimeScale ? Time.UnscaledDelta
                    : Time.Delta
                );
            }
            catch (Exception failure)
            {
                Log.Error($"The step of {tween} failed", failure);
            }
        }

        own.shown.RemoveAll(static tween => !(tween.IsListed = tween.IsShown));
        for (int i = 0, count = own.players.Count; i < count; i++)
            own.players[i].FinishIfDone();
        own.players.RemoveAll(static player => !player.IsPlaying);
    }
}
