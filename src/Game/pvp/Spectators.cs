namespace Orvane.Game;

/// <summary>What a crowd cheers at, the greater the later.</summary>
public enum CheerReason
{
    Hit,
    Death,
    Victory,
}

/// <summary>
/// Part of a crowd round a fight. It shifts from foot to foot, and cries out and jumps at whatever is worth it.
/// </summary>
public sealed class Spectators : RegisteredComponent<Spectators>
{
    private const float Sway = 0.03f,
        SwaySeconds = 2.6f,
        JumpSeconds = 0.45f;

    /// <summary>After a cheer the next one of its kind keeps so long away.</summary>
    private const float Breath = 2.5f;

    /// <summary>From 0 to 1: how far it is ahead of the others, so that no two parts move in step.</summary>
    public float Turn;

    private float fGround;

    /// <summary>Tells whoever watches. A greater sight drowns what they still cheer at.</summary>
    public static void Cheer(CheerReason eSight)
    {
        var vMood = Client.State<Mood>();
        if (
            ComponentRegistry<Spectators>.Shown.IsEmpty
            || (eSight <= vMood.eSight && Time.Now < vMood.fSince + vMood.fSeconds + Breath)
        )
        {
            return;
        }

        var (strSound, fJump, fSeconds) = eSight switch
        {
            CheerReason.Hit => ("crowd_blow", 0.12f, 0.9f),
            CheerReason.Death => ("crowd_fall", 0.3f, 2.7f),
            _ => ("crowd_victory", 0.34f, 6),
        };
        (vMood.eSight, vMood.fSince, vMood.fJump, vMood.fSeconds) = (eSight, Time.Now, fJump, fSeconds);
        Sounds.Play(strSound);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        fGround = Owner.LocalPosition.Y;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        var vMood = Client.State<Mood>();
        var fJoy = Math.Clamp(1 - (Time.Now - vMood.fSince) / vMood.fSeconds, 0, 1);
        var fRise =
            Sway * MathF.Sin((Time.Now / SwaySeconds + Turn) * MathF.Tau)
            + vMood.fJump * MathF.Sqrt(fJoy) * MathF.Abs(MathF.Sin((Time.Now / JumpSeconds + Turn) * MathF.PI));
        Owner.LocalPosition = Owner.LocalPosition with { Y = fGround + fRise };
    }

    private sealed class Mood
    {
        public CheerReason eSight;
        public float fSince = float.NegativeInfinity,
            fJump,
            fSeconds = 1;
    }
}
