namespace Orvane.Game;

/// <summary>The number of a button. A click handler that several buttons share can tell them apart by it.</summary>
public class KQ_IndexCtrl : KQ_SimpleComp
{
    /// <summary>The position of the button in its list.</summary>
    public int m_iIndex;

    public int a_iIndex
    {
        get => m_iIndex;
        set => m_iIndex = value;
    }
}
