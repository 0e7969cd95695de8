namespace Orvane.Game;

/// <summary>A number on a list button, by which a shared click handler tells the buttons apart.</summary>
public class KQ_IndexCtrl : KQ_SimpleComp
{
    /// <summary>The button's place in its list.</summary>
    public int m_iIndex;

    public int a_iIndex
    {
        get => m_iIndex;
        set => m_iIndex = value;
    }
}
