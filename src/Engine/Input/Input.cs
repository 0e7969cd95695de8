namespace Orvane.Engine;

public static class Input
{
    internal static void BeginFrame()
    {
        // PENDING(ui): this step of the frame
    }
}
