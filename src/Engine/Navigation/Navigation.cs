namespace Orvane.Engine;

public static class Navigation
{
    internal static void Step()
    {
        // PENDING(world): this step of the frame
    }
}
