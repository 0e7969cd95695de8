namespace Orvane.Game;

/// <summary>A picture that an icon widget can show, for example for a resource. Layouts list these pictures.</summary>
[LayoutRecord]
public class KQ_ImageData
{
    /// <summary>The sprite that shows the picture.</summary>
    public Sprite? m_SPRITE;

    /// <summary>Text key of the name of what the picture shows.</summary>
    [TextKey]
    public string m_NAME = "";

    /// <summary>Name of the drawing.</summary>
    [AssetName(typeof(Drawing))]
    public string m_ICON = "";
}
