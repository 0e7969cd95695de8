namespace Orvane.Game;

/// <summary>Part of a crowd round a fight. It shifts from foot to foot, and jumps for joy whenever a hero falls.</summary>
public sealed class Onlookers : Component
{
    private const float Sway = 0.03f, SwaySeconds = 2.6f;
    private const float Jump = 0.3f, JumpSeconds = 0.45f, CheerSeconds = 2.4f;

    /// <summary>From 0 to 1: how far it is ahead of the others, so that no two parts move in step.</summary>
    public float Turn;

    private float fGround;

    public static void Cheer() => Client.State<Mood>().fCheeredAt = Time.Now;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        fGround = Owner.LocalPosition.Y;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        var fJoy = Math.Clamp(1 - (Time.Now - Client.State<Mood>().fCheeredAt) / CheerSeconds, 0, 1);
        var fRise = Sway * MathF.Sin((Time.Now / SwaySeconds + Turn) * MathF.Tau)
            + Jump * fJoy * MathF.Abs(MathF.Sin((Time.Now / JumpSeconds + Turn) * MathF.PI));
        Owner.LocalPosition = Owner.LocalPosition with { Y = fGround + fRise };
    }

    private sealed class Mood
    {
        public float fCheeredAt = float.NegativeInfinity;
    }
}
