using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Text;

namespace Orvane.Testing;

/// <summary>
/// A client without a window, whose frames are run by the test. An error in its log fails the test unless the test has
/// announced the error.
/// </summary>
public partial class TestClient : IDisposable
{
    public const float FrameSeconds = 1f / 60;
    private const int SpareFrames = 700;

    // Background threads may need much more real time than the frames on a busy machine, so waits have a minimum time.
    private static readonly TimeSpan LeastPatience = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan PatienceForBackgroundWork = TimeSpan.FromMilliseconds(50);

    private readonly List<(LogLevel Level, string Message)> lines = [];
    private readonly List<string> announced = [];
    private int linesChecked;
    private bool failed;

    public TestClient()
    {
        Client = new Client();
        Client.Log.Written += (level, message) =>
        {
            lock (lines)
                lines.Add((level, message));
        };
        LocalRandom.Seed(1);
    }

    public Client Client { get; }

    /// <summary>All lines that were logged so far.</summary>
    public IReadOnlyList<string> LogLines
    {
        get
        {
            lock (lines)
                return lines.ConvertAll(line => line.Message);
        }
    }

    /// <summary>Other clients of the same test. They run one frame before each frame of this client.</summary>
    public List<TestClient> Companions { get; } = [];

    /// <summary>
    /// True if background threads finish their work between two frames. Waits then only count frames and never sleep.
    /// </summary>
    public bool IsInLockstep { get; set; }

    /// <summary>Raised after each frame of a companion.</summary>
    public event Action? CompanionStepped;

    /// <summary>
    /// Raised after each frame that <see cref="Step"/> runs, with the duration of the frame in seconds.
    /// </summary>
    public event Action<float>? Stepped;

    /// <summary>
    /// Announces errors that contain this text. At least one must have been logged when the test ends.
    /// </summary>
    public void ExpectError(string part) => announced.Add(part);

    public void Step(int frames = 1, float secondsPerFrame = FrameSeconds)
    {
        for (int i = 0; i < frames; i++)
        {
            foreach (var companion in Companions)
            {
                companion.Client.Frame(secondsPerFrame);
                CompanionStepped?.Invoke();
            }

            Client.Frame(secondsPerFrame);
            Stepped?.Invoke(secondsPerFrame);
            CheckLog();
        }
    }

    /// <summary>Runs frames without companions, events and log checks, for measurements.</summary>
    public void RunFrames(int frames, float secondsPerFrame = FrameSeconds)
    {
        for (int i = 0; i < frames; i++)
            Client.Frame(secondsPerFrame);
    }

    /// <summary>
    /// Number of normal frames that are combined into one long frame while the player only waits. It makes long waits
    /// faster.
    /// </summary>
    public int FramesAtOnce { get; set; } = 1;

    /// <summary>Waits for a number of seconds of the client's time.</summary>
    public void Wait(float seconds) => WaitFrames((int)MathF.Ceiling(seconds / FrameSeconds));

    /// <summary>Waits for the duration of a number of normal frames.</summary>
    public void WaitFrames(int frames)
    {
        int steps = (frames + FramesAtOnce - 1) / FramesAtOnce;
        Step(steps, FrameSeconds * ((float)frames / steps));
    }

    public void WaitFor(
        Func<bool> condition,
        int frames = 600,
        float secondsPerFrame = FrameSeconds,
        [CallerArgumentExpression(nameof(condition))] string what = ""
    )
    {
        Client.MakeCurrent();
        var waited = Stopwatch.StartNew();
        for (int frame = 0; !condition(); frame++)
        {
            if (IsInLockstep ? frame >= frames + SpareFrames : frame >= frames && waited.Elapsed > LeastPatience)
                Fail($"Waited {frame} frames in vain for: {what}");
            if (!IsInLockstep)
                LetOtherThreadsWork(frame, frames);
            Step(1, secondsPerFrame);
        }
    }

    /// <summary>Runs a coroutine to its end, on an object that is kept when the scene changes.</summary>
    public Coroutine Run(System.Collections.IEnumerator steps, int frames = 600)
    {
        Client.MakeCurrent();
        var host = new SceneObject("test routine");
        host.KeepAcrossScenes();
        var coroutine = host.Add<RoutineHost>().Start(steps);
        WaitFor(() => coroutine.IsDone, frames, what: "the end of the routine");
        host.Destroy();
        return coroutine;
    }

    /// <summary>Opens a bundle of layouts that are given as text. The path of a scene is "scenes/NAME".</summary>
    public Bundle AddLayouts(params (string Path, string Xml)[] layouts)
    {
        Client.MakeCurrent();
        return Bundle.FromEntries(
            "test",
            layouts.Select(layout =>
                ($"{layout.Path}.layout", (Func<byte[]>)(() => Encoding.UTF8.GetBytes(layout.Xml)))
            )
        );
    }

    /// <summary>Creates an object from a template that is given as text.</summary>
    public SceneObject CreateFromLayout(string xml, SceneObject? parent = null)
    {
        var copy = AddLayouts(("made", xml)).Load<SceneObject>("made")!.Clone(parent);
        CheckLog();
        return copy;
    }

    /// <summary>
    /// Returns the bytes that this thread allocates in a number of frames. The same number of frames runs before, as a
    /// warm-up.
    /// </summary>
    public long BytesAllocatedInFrames(int frames = 200, float secondsPerFrame = FrameSeconds)
    {
        Step(frames, secondsPerFrame);
        return Garbage.BytesAllocatedBy(() => RunFrames(frames, secondsPerFrame));
    }

    public void Fail(string message)
    {
        failed = true;
        Client.MakeCurrent();
        string seen = Describe() + Draw($"failures/{Guid.NewGuid():N}");
        throw new TestFailure($"{message}\n{seen}\nLast of the log:\n  {string.Join("\n  ", LogLines.TakeLast(8))}");
    }

    public virtual void Dispose()
    {
        GC.SuppressFinalize(this);
        Client.Dispose();

        // If the test has already failed, a second failure would hide the first.
        if (failed)
            return;
        CheckLog();
        if (
            announced.Find(part =>
                !lines.Exists(line => line.Level == LogLevel.Error && line.Message.Contains(part))
            ) is
            { } missing
        )
        {
            throw new TestFailure($"The announced error \"{missing}\" was never logged");
        }
    }

    /// <summary>Describes what the player sees now, for failure messages.</summary>
    protected virtual string Describe() => $"Scene: \"{Scenes.Current}\"\n{DescribeInterface()}";

    private void LetOtherThreadsWork(int frame, int frames)
    {
        if (Client.HasBackgroundWork || Companions.Exists(companion => companion.Client.HasBackgroundWork))
        {
            SpinWait.SpinUntil(
                () => !Client.HasBackgroundWork && !Companions.Exists(other => other.Client.HasBackgroundWork),
                PatienceForBackgroundWork
            );
        }
        else if (frame >= frames)
        {
            Thread.Sleep(15);
        }
        else if (frame % 4 == 3)
        {
            Thread.Sleep(1);
        }
    }

    private void CheckLog()
    {
        lock (lines)
        {
            while (linesChecked < lines.Count)
            {
                var (level, message) = lines[linesChecked++];
                if (level != LogLevel.Error || announced.Exists(message.Contains))
                    continue;
                failed = true;
                throw new TestFailure($"An error was logged: {message}");
            }
        }
    }

    private sealed class RoutineHost : Component;
}

public sealed class TestFailure(string message) : Exception(message);
