namespace Orvane.Engine;

public static class Physics
{
    internal static void Step()
    {
        // PENDING(world): this step of the frame
    }
}
