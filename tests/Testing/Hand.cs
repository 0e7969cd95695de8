using System.Numerics;

namespace Orvane.Testing;

/// <summary>Presses a key or a point on the screen repeatedly, in the uneven rhythm of a person.</summary>
/// <param name="device">The name of a key, "mouse" or "touch".</param>
public sealed class Hand(TestClient player, string device, Vector2 point = default)
{
    private const float Unevenness = 0.15f;

    private static readonly float[] Rhythm = [0, 0.6f, -0.8f, 1, -0.3f, -1, 0.2f];

    private int strokes;

    private int Finger => device == "mouse" ? 0 : 1;

    public bool IsPointer => device is "mouse" or "touch";

    public void Press()
    {
        Hold();
        player.Step(2);
        LetGo();
    }

    public void Hold()
    {
        if (IsPointer)
            player.InputQueue.TouchDown(point, Finger);
        else
            player.InputQueue.KeyDown(Enum.Parse<Key>(device));
    }

    public void LetGo()
    {
        if (IsPointer)
            player.InputQueue.TouchUp(point, Finger);
        else
            player.InputQueue.KeyUp(Enum.Parse<Key>(device));
        player.Step();
    }

    public void PressRepeatedly(float pressesPerSecond, float seconds, Func<bool>? until = null)
    {
        int frames = (int)(seconds / TestClient.FrameSeconds);
        while (frames > 0 && until?.Invoke() != true)
        {
            Press();
            float secondsBetweenPresses = (1 + Unevenness * Rhythm[strokes++ % Rhythm.Length]) / pressesPerSecond;
            int rest = (int)(secondsBetweenPresses / TestClient.FrameSeconds) - 3;
            player.WaitFrames(rest);
            frames -= rest + 3;
        }
    }
}
