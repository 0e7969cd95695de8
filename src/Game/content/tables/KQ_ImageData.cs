namespace Orvane.Game;

/// <summary>One entry of an icon widget's kind table.</summary>
public class KQ_ImageData
{
    // PENDING(tables): m_SPRITE, the sprite widget that shows this kind

    /// <summary>The text key of the kind's name.</summary>
    public string m_NAME = "";

    /// <summary>The name of the picture.</summary>
    public string m_ICON = "";
}
