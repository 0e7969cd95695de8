namespace Orvane.Game;

public enum KQ_ShopPotalType
{
    chemi_shop = 0,
    count = 1,
}

/// <summary>A card in the shop that leads to the package view of the item book.</summary>
public class KQ_ShopPotalItemCtrl : KQ_SimpleComp
{
    /// <summary>Icons. The index is a <see cref="KQ_ShopPotalType"/>.</summary>
    public SceneObject?[]? m_vIconSprite;

    public Label? m_vNameLabel;
    public Label? m_vInfoLabel;
    public Label? m_vButtonLabel;

    private KQ_ShopPotalType m_eType = KQ_ShopPotalType.count;

    public void ResetINFO(KQ_ShopPotalType eType, string strNameKEY, string strInfoKEY, string strButtonKEY)
    {
        m_eType = eType;
        m_vIconSprite.ShowOnly((int)eType);
        ResetFormatKEY(m_vNameLabel, strNameKEY);
        ResetFormatKEY(m_vInfoLabel, strInfoKEY);
        ResetFormatKEY(m_vButtonLabel, strButtonKEY);
    }

    public void OnClickITEM(KQ_SceneLoader? vLoader)
    {
        if (vLoader.Exists() && m_eType == KQ_ShopPotalType.chemi_shop)
        {
            KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
            vLoader.LoadScene();
        }
    }
}

/// <summary>A banner or button that leads to a package of the shop.</summary>
public class KQ_ShopBannerCtrl : KQ_CompBase
{
    /// <summary>Id of the package.</summary>
    public int a_iBannerIndex { get; set; }

    public void MovePakageTab()
    {
        if (CurrentScreen is KQ_ShopUI vShop)
            vShop.ShowPackage(a_iBannerIndex);
    }
}

/// <summary>A row with an icon, a name and a remark, for example a part of a package.</summary>
public class ShopLine : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vName = null!;

    [Needed]
    public Label m_vRemark = null!;

    public void Show(string strIcon, string strName, string strRemark)
    {
        m_vIcon.SpriteName = strIcon;
        m_vName.Text = strName;
        m_vRemark.Text = strRemark;
    }
}

/// <summary>
/// A scroll view that shows one page at a time. Below it there is a point for each page, and the point of the current
/// page is highlighted.
/// </summary>
public class PageStrip : KQ_SimpleComp
{
    [Needed]
    public ScrollView m_vScroll = null!;

    [Needed]
    public Grid m_vPages = null!;

    [Needed]
    public Grid m_vPoints = null!;

    /// <summary>Buttons that turn the page. Like the points, they are hidden if there is only one page.</summary>
    public SceneObject[] m_vArrows = [];

    /// <summary>Number of pages.</summary>
    public int Count => m_vPages.Owner.Children.Count;

    /// <summary>Removes all pages and points.</summary>
    public void Clear()
    {
        foreach (var vChild in m_vPages.Owner.Children.Concat(m_vPoints.Owner.Children).ToList())
            vChild.DestroyNow();
    }

    /// <summary>Adds a point for each page. Call this when all pages have been added.</summary>
    public void AddPoints()
    {
        for (int i = 0; i < Count; i++)
        {
            var vPoint = CurrentScreen?.AddItem<Button>(KQ_Constant.m_strPackagePointItem, m_vPoints.Owner);
            vPoint?.Clicked.Add(new Callback(m_vScroll, nameof(ScrollView.TurnTo), i));
        }

        foreach (var vControl in m_vArrows.Append(m_vPoints.Owner))
            vControl.SetActive(Count > 1);

        ResetPoint();
    }

    /// <summary>Shows a page at once, without scrolling.</summary>
    public void JumpTo(int iPage)
    {
        m_vPages.RepositionNow();
        m_vScroll.ScrollTo(iPage * m_vScroll.PageLength);
    }

    /// <summary>Highlights the point of the current page.</summary>
    public void ResetPoint()
    {
        // The last child of a point is its highlight.
        foreach (var (iPage, vPoint) in m_vPoints.Owner.Children.Index())
            vPoint.Children[^1].SetActive(iPage == m_vScroll.Page);
    }
}
