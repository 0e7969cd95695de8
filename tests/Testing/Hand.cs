using System.Numerics;
using Xunit;

namespace Orvane.Testing;

/// <summary>Presses a key or a point on the screen repeatedly, in the uneven rhythm of a person.</summary>
/// <param name="way">The name of a key, "mouse" or "touch".</param>
public sealed class Hand(TestClient player, string way, Vector2 place = default)
{
    private const float Unevenness = 0.15f;

    private static readonly float[] Rhythm = [0, 0.6f, -0.8f, 1, -0.3f, -1, 0.2f];

    private int strokes;

    private int Finger => way == "mouse" ? 0 : 1;

    /// <summary>Speeds at which players press repeatedly, in presses per second.</summary>
    public static readonly float[] Paces = [1.5f, 2, 2.5f, 3, 4, 5, 8];

    /// <summary>
    /// Kinds of players: the seconds between two presses, the seconds that each press is held, and whether the rhythm
    /// is even.
    /// </summary>
    public static readonly (string Who, float Rests, float Holds, bool IsEven)[] People =
    [
        ("calm", 1.4f, 0.1f, true),
        ("quick", 0.1f, 0.05f, true),
        ("clumsy", 0.9f, 0.3f, false),
        ("holding", 0.15f, 0.8f, true),
    ];

    public static readonly TheoryData<string> Ways = ["Enter", "Escape", "Space", "PadSouth", "mouse", "touch"];

    public string Way => way;

    public bool IsPointer => way is "mouse" or "touch";

    public void Press()
    {
        Hold();
        player.Step(2);
        LetGo();
    }

    public void Hold()
    {
        if (IsPointer)
            player.Feed.TouchDown(place, Finger);
        else
            player.Feed.KeyDown(Enum.Parse<Key>(way));
    }

    public void LetGo()
    {
        if (IsPointer)
            player.Feed.TouchUp(place, Finger);
        else
            player.Feed.KeyUp(Enum.Parse<Key>(way));
        player.Step();
    }

    /// <summary>Presses repeatedly, like one of the <see cref="People"/>.</summary>
    public void StrikeAs((string Who, float Rests, float Holds, bool IsEven) person, float seconds)
    {
        while (seconds > 0)
            seconds -= StrikeOnce(person);
    }

    /// <returns>Seconds that the press and the pause after it took.</returns>
    public float StrikeOnce((string Who, float Rests, float Holds, bool IsEven) person)
    {
        float stretch = person.IsEven ? 1 : 1 + 0.9f * Rhythm[strokes++ % Rhythm.Length];
        Hold();
        player.Pass(person.Holds * stretch);
        LetGo();
        player.Pass(person.Rests * stretch);
        return (person.Holds + person.Rests) * stretch;
    }

    public void StrikeOn(float pace, float seconds, Func<bool>? until = null)
    {
        int frames = (int)(seconds / TestClient.FrameSeconds);
        while (frames > 0 && until?.Invoke() != true)
        {
            Press();
            int rest = (int)((1 + Unevenness * Rhythm[strokes++ % Rhythm.Length]) / pace / TestClient.FrameSeconds) - 3;
            player.Rest(rest);
            frames -= rest + 3;
        }
    }
}
