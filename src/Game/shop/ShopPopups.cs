namespace Orvane.Game;

// What every screen asks of the shop's popups. A class stays abstract until its popup and template are built.

/// <summary>One page of the advertisement screen.</summary>
public class KQ_ADScreenItemDATA
{
    public KQ_WebDownData? a_vDATA { get; set; }

    public Texture? a_vTexture { get; set; }

    /// <summary>The place in the item book that the page leads to, if any.</summary>
    public OrderedDictionary<KQ_WebLinkDataType, int>? a_vDic { get; set; }

    public KQ_WebDownloadType a_eType { get; set; } = KQ_WebDownloadType.count;
}

/// <summary>The shop screen.</summary>
public abstract partial class KQ_ShopUI : KQ_UIBase
{
    public abstract void ResetTabType(KQ_ShopTabType eTab);
}

/// <summary>The mystery box.</summary>
public abstract partial class KQ_MysteryBoxCtrl : KQ_SimpleComp
{
    /// <summary>The entry of the catalogue by which it is paid for with gems; 0 for none.</summary>
    public static int m_iMysteryBoxOdinID => 0;
}

/// <summary>Pages of advertisements for packages.</summary>
public abstract partial class KQ_ADScreenCtrl : KQ_SimpleComp
{
    public abstract void CreateADItem(List<KQ_ADScreenItemDATA> vITEMs);

    public abstract void AddPackagePoint();
}

/// <summary>The banner of one package.</summary>
public abstract partial class KQ_ShopBannerCtrl : KQ_CompBase
{
    public abstract int a_iBannerIndex { get; }
}
