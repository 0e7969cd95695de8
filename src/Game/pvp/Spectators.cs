namespace Orvane.Game;

/// <summary>What spectators cheer at. A later value is more exciting.</summary>
public enum CheerReason
{
    Hit,
    Death,
    Victory,
}

/// <summary>
/// Part of the crowd around a fight. It always sways a little, and jumps and shouts when something exciting happens.
/// </summary>
public sealed class Spectators : RegisteredComponent<Spectators>
{
    private const float SwayHeight = 0.03f;
    private const float SwaySeconds = 2.6f;
    private const float JumpSeconds = 0.45f;

    /// <summary>Seconds after a cheer in which the crowd does not cheer at the same or a less exciting thing.</summary>
    private const float PauseAfterCheer = 2.5f;

    /// <summary>
    /// Shift of the movement from 0 to 1, so that the parts of the crowd don't move at the same time.
    /// </summary>
    public float Turn;

    private float fGroundHeight;

    /// <summary>
    /// Lets all spectators cheer. Does nothing while they still cheer at something that is at least as exciting.
    /// </summary>
    public static void Cheer(CheerReason eReason)
    {
        var vMood = Client.State<Mood>();
        bool bIsCheering = Time.Now < vMood.fStart + vMood.fSeconds + PauseAfterCheer;

        // The reasons are sorted by how exciting they are.
        bool bIsMoreExciting = eReason > vMood.eReason;
        bool bHasSpectators = !ComponentRegistry<Spectators>.Shown.IsEmpty;
        if (!bHasSpectators || (bIsCheering && !bIsMoreExciting))
            return;

        var (strSound, fJumpHeight, fSeconds) = eReason switch
        {
            CheerReason.Hit => ("crowd_blow", 0.12f, 0.9f),
            CheerReason.Death => ("crowd_fall", 0.3f, 2.7f),
            _ => ("crowd_victory", 0.34f, 6),
        };
        vMood.eReason = eReason;
        vMood.fStart = Time.Now;
        vMood.fJumpHeight = fJumpHeight;
        vMood.fSeconds = fSeconds;
        Sounds.Play(strSound);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        fGroundHeight = Owner.LocalPosition.Y;
    }

    /// <summary>Moves the spectators up and down. The jumps get lower until the cheer ends.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        var vMood = Client.State<Mood>();
        float fExcitement = Math.Clamp(1 - (Time.Now - vMood.fStart) / vMood.fSeconds, 0, 1);
        float fSway = SwayHeight * MathF.Sin((Time.Now / SwaySeconds + Turn) * MathF.Tau);
        float fJump =
            vMood.fJumpHeight
            * MathF.Sqrt(fExcitement)
            * MathF.Abs(MathF.Sin((Time.Now / JumpSeconds + Turn) * MathF.PI));
        Owner.LocalPosition = Owner.LocalPosition with { Y = fGroundHeight + (fSway + fJump) };
    }

    /// <summary>The last cheer of the whole crowd.</summary>
    private sealed class Mood
    {
        public CheerReason eReason;
        public float fStart = float.NegativeInfinity;
        public float fJumpHeight;
        public float fSeconds = 1;
    }
}
