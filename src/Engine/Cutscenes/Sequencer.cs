namespace Orvane.Engine;

/// <summary>Plays a cutscene: the tracks on and below its object, and operations at set times.</summary>
public sealed class Sequencer : RegisteredComponent<Sequencer>
{
    /// <summary>Seconds from start to end.</summary>
    public float Length = 1;

    public bool PlayWhenShown;

    /// <summary>Whether it goes on at time scale 0.</summary>
    public bool RealTime;

    public SequenceEvent[] Events = [];

    /// <summary>The end notice: runs once a play, whether the sequence ran out, was stopped or was hidden.</summary>
    public List<Callback> OnEnd = [];

    private readonly List<SequenceTrack> tracks = [];
    private float passed;
    private int plays;

    public bool IsPlaying { get; private set; }

    /// <summary>Seconds since the start.</summary>
    public float Position { get; private set; }

    /// <summary>From the beginning; a play that is still running is stopped first.</summary>
    public void Play()
    {
        Stop();
        (IsPlaying, Position, passed) = (true, 0, -1);
        plays++;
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

    internal void Step(float seconds)
    {
        if (!IsPlaying)
            return;
        int play = plays;
        float after = passed;
        passed = Position = MathF.Min(Position + seconds, Length);

        // Any operation may stop this play or begin another.
        for (int i = 0; i < tracks.Count && Runs(play); i++)
            tracks[i].Show(after, Position);
        for (int i = 0; i < Events.Length && Runs(play); i++)
        {
            if (Events[i].At > after && Events[i].At <= Position)
                Events[i].Calls.Run();
        }

        if (Runs(play) && Position >= Length)
            Stop();
    }

    protected override void OnShown()
    {
        base.OnShown();
        if (PlayWhenShown)
            Play();
    }

    // Whoever paused the game for this sequence waits for the notice.
    protected override void OnHidden()
    {
        base.OnHidden();
        Stop();
    }

    private bool Runs(int play) => IsPlaying && plays == play;
}

/// <summary>Operations that a sequence calls at one moment.</summary>
[LayoutRecord]
public sealed class SequenceEvent
{
    /// <summary>Seconds from the start.</summary>
    public float At;

    public List<Callback> Calls = [];
}
