namespace Orvane.Engine;

public static class Tweens
{
    internal static void Step()
    {
        // PENDING(ui): this step of the frame
    }
}
