namespace Orvane.Game;

/// <summary>The place in the item book that an advertisement leads to.</summary>
public class KQ_WebPopupData
{
    public int a_iCategory { get; set; }

    public int a_iGroupID { get; set; }

    public int a_iSetID { get; set; }

    public int a_iClassCode { get; set; }

    public static KQ_WebPopupData Of(int iLink)
    {
        var dicParts = KQ_UIBase.GetWebLinkData(iLink);
        return new()
        {
            a_iCategory = dicParts[KQ_WebLinkDataType.category],
            a_iGroupID = dicParts[KQ_WebLinkDataType.group],
            a_iSetID = dicParts[KQ_WebLinkDataType.set],
            a_iClassCode = dicParts[KQ_WebLinkDataType.class_code],
        };
    }
}

public partial class KQ_ItemAtlasUI
{
    /// <summary>Where the book next opens; it forgets that once it has.</summary>
    public static KQ_WebPopupData? a_vWebPopupData { get => Client.State<DeepLink>().Place; set => Client.State<DeepLink>().Place = value; }

    private sealed class DeepLink
    {
        public KQ_WebPopupData? Place;
    }
}
