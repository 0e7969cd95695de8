namespace Orvane.Engine;

public static class Animation
{
    internal static void Step()
    {
        // PENDING(world): this step of the frame
    }
}
