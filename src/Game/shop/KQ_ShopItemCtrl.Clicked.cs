namespace Orvane.Game;

// Which entry is being bought. The selectors set it too.
public partial class KQ_ShopItemCtrl : KQ_SimpleComp
{
    public static int m_iClickedShopID { get => Client.State<Clicked>().m_iShopID; set => Client.State<Clicked>().m_iShopID = value; }

    /// <summary>False when the entry last tapped is a draw of gear that costs odin.</summary>
    public static bool a_bFreeTry { get => Client.State<Clicked>().m_bFreeTry; set => Client.State<Clicked>().m_bFreeTry = value; }

    private sealed class Clicked
    {
        public int m_iShopID;
        public bool m_bFreeTry = true;
    }
}
