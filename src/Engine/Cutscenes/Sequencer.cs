namespace Orvane.Engine;

/// <summary>
/// Plays a cutscene. It moves actors with the <see cref="SequenceTrack"/>s on its object and below it, and calls
/// methods at set times.
/// </summary>
public sealed class Sequencer : RegisteredComponent<Sequencer>
{
    /// <summary>Length of the cutscene in seconds.</summary>
    public float Length = 1;

    public bool PlayWhenShown;

    /// <summary>True if the cutscene also plays at time scale 0.</summary>
    public bool RealTime;

    public SequenceEvent[] Events = [];

    /// <summary>
    /// Runs once after each <see cref="Play"/>: when the cutscene has reached its end, was stopped, or was hidden.
    /// </summary>
    public List<Callback> OnEnd = [];

    private readonly List<SequenceTrack> tracks = [];
    private float lastPosition;
    private int playCount;

    public bool IsPlaying { get; private set; }

    /// <summary>Seconds since the start.</summary>
    public float Position { get; private set; }

    /// <summary>Plays the cutscene from its beginning. If it is already playing, it is stopped first.</summary>
    public void Play()
    {
        Stop();
        IsPlaying = true;
        Position = 0;

        // Before the start, so that events at the time 0 also run.
        lastPosition = -1;
        playCount++;
        tracks.Clear();
        Owner.FindAll(tracks);
        tracks.ForEach(track => track.Begin());
    }

    public void Stop()
    {
        if (!IsPlaying)
            return;
        IsPlaying = false;
        tracks.ForEach(track => track.End());
        OnEnd.Run();
    }

    /// <summary>Plays the cutscene for this frame, and ends it when its time is over.</summary>
    internal void Step(float seconds)
    {
        if (!IsPlaying)
            return;
        int currentPlay = playCount;
        float previousPosition = lastPosition;
        Position = MathF.Min(Position + seconds, Length);
        lastPosition = Position;

        // Each call can stop the cutscene or start it again, and the rest of this step must then not run.
        for (int i = 0; i < tracks.Count && IsStillPlaying(currentPlay); i++)
            tracks[i].Show(previousPosition, Position);
        for (int i = 0; i < Events.Length && IsStillPlaying(currentPlay); i++)
        {
            bool isDue = Events[i].At > previousPosition && Events[i].At <= Position;
            if (isDue)
                Events[i].Calls.Run();
        }

        if (IsStillPlaying(currentPlay) && Position >= Length)
            Stop();
    }

    protected override void OnShown()
    {
        base.OnShown();
        if (PlayWhenShown)
            Play();
    }

    protected override void OnHidden()
    {
        base.OnHidden();

        // A hidden cutscene no longer moves. The game may be paused until OnEnd runs, so it must run now.
        Stop();
    }

    private bool IsStillPlaying(int play) => IsPlaying && playCount == play;
}

/// <summary>Calls that a cutscene makes at one time.</summary>
[LayoutRecord]
public sealed class SequenceEvent
{
    /// <summary>Seconds from the start.</summary>
    public float At;

    public List<Callback> Calls = [];
}
