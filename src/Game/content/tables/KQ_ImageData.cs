namespace Orvane.Game;

/// <summary>One entry of an icon widget's kind table.</summary>
[LayoutRecord]
public class KQ_ImageData
{
    /// <summary>The sprite widget that shows this kind.</summary>
    public Sprite? m_SPRITE;

    /// <summary>The text key of the kind's name.</summary>
    [TextKey]
    public string m_NAME = "";

    /// <summary>The name of the picture.</summary>
    [AssetName(typeof(Drawing))]
    public string m_ICON = "";
}
