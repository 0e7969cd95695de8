namespace Orvane.Engine;

public static class Ui
{
    internal static void DispatchInput()
    {
        // PENDING(ui): this step of the frame
    }
    internal static void Layout()
    {
        // PENDING(ui): this step of the frame
    }
}
