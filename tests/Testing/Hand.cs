using System.Numerics;

namespace Orvane.Testing;

/// <summary>Presses a key or a point on the screen repeatedly, in the uneven rhythm of a person.</summary>
/// <param name="way">The name of a key, "mouse" or "touch".</param>
public sealed class Hand(TestClient player, string way, Vector2 place = default)
{
    private const float Unevenness = 0.15f;

    private static readonly float[] Rhythm = [0, 0.6f, -0.8f, 1, -0.3f, -1, 0.2f];

    private int strokes;

    private int Finger => way == "mouse" ? 0 : 1;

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
            player.InputQueue.TouchDown(place, Finger);
        else
            player.InputQueue.KeyDown(Enum.Parse<Key>(way));
    }

    public void LetGo()
    {
        if (IsPointer)
            player.InputQueue.TouchUp(place, Finger);
        else
            player.InputQueue.KeyUp(Enum.Parse<Key>(way));
        player.Step();
    }

    /// <summary>Presses repeatedly.</summary>
    /// <param name="pace">Presses per second.</param>
    public void PressRepeatedly(float pace, float seconds, Func<bool>? until = null)
    {
        int frames = (int)(seconds / TestClient.FrameSeconds);
        while (frames > 0 && until?.Invoke() != true)
        {
            Press();
            int rest = (int)((1 + Unevenness * Rhythm[strokes++ % Rhythm.Length]) / pace / TestClient.FrameSeconds) - 3;
            player.WaitFrames(rest);
            frames -= rest + 3;
        }
    }
}
