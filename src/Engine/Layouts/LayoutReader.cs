namespace Orvane.Engine;

public static class LayoutReader
{
    internal static void ReadInto(SceneObject root, string path, byte[] bytes)
    {
        // PENDING(lead): read the layout
    }
}
