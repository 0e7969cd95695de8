namespace Orvane.Game;

public enum KQ_ShopPotalType
{
    chemi_shop = 0,
    count = 1,
}

/// <summary>The card that leads from the shop to the item book's sets.</summary>
public class KQ_ShopPotalItemCtrl : KQ_SimpleComp
{
    /// <summary>By <see cref="KQ_ShopPotalType"/>.</summary>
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

/// <summary>A banner, or a button, that leads to a package.</summary>
public class KQ_ShopBannerCtrl : KQ_CompBase
{
    /// <summary>The package's id in the catalogue.</summary>
    public int a_iBannerIndex { get; set; }

    public void MovePakageTab()
    {
        if (CurrentScreen is KQ_ShopUI vShop)
            vShop.ShowPackage(a_iBannerIndex);
    }
}

/// <summary>An icon with a name and a remark: a part of a package, or a way to earn odin.</summary>
public class ShopLine : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public Label m_vName = null!;

    [Needed]
    public Label m_vRemark = null!;

    public void Show(string strIcon, string strName, string strRemark) =>
        (m_vIcon.SpriteName, m_vName.Text, m_vRemark.Text) = (strIcon, strName, strRemark);
}

/// <summary>
/// Pages side by side in a scroll view that turns them, with a point for each of which the one in sight is lit.
/// </summary>
public class PageStrip : KQ_SimpleComp
{
    [Needed]
    public ScrollView m_vScroll = null!;

    [Needed]
    public Grid m_vPages = null!;

    [Needed]
    public Grid m_vPoints = null!;

    /// <summary>The arrows, which like the points are hidden beside a single page.</summary>
    public SceneObject[] m_vArrows = [];

    public int Count => m_vPages.Owner.Children.Count;

    public void Clear()
    {
        foreach (var vOBJ in m_vPages.Owner.Children.Concat(m_vPoints.Owner.Children).ToList())
            vOBJ.DestroyNow();
    }

    /// <summary>Once all pages have been added.</summary>
    public void AddPoints()
    {
        for (var i = 0; i < Count; i++)
        {
            var vPoint = CurrentScreen?.AddItem<Button>(KQ_Constant.m_strPackagePointItem, m_vPoints.Owner);
            vPoint?.Clicked.Add(new Callback(m_vScroll, nameof(ScrollView.TurnTo), i));
        }

        foreach (var vControl in m_vArrows.Append(m_vPoints.Owner))
            vControl.SetActive(Count > 1);

        ResetPoint();
    }

    public void JumpTo(int iPage)
    {
        m_vPages.RepositionNow();
        m_vScroll.ScrollTo(iPage * m_vScroll.PageLength);
    }

    public void ResetPoint()
    {
        foreach (var (iPage, vPoint) in m_vPoints.Owner.Children.Index())
            vPoint.Children[^1].SetActive(iPage == m_vScroll.Page);
    }
}
