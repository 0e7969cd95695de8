namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public void OnAPI_LOAD_SHOP(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var vShop = KQ_ShopMGR.a_inst;
        if (!IsGoodEnvelope(vRESULT, bERROR) || ResultOf(vRESULT) != 0 || !vShop.LoadShopData(vRESULT["table1"]))
        {
            RetryLOAD(ConnectError, STEP.API_LOAD_SHOP);
            return;
        }

        vShop.LoadShopInst(vRESULT.Rows("table2"));
        vShop.LoadShopGambleData(vRESULT.Rows("table3"));
        vShop.LoadShopDayliInsertCost(vRESULT.Rows("table4"));
        vShop.LoadShopTabData(vRESULT["table5"]);
        m_eSTEP = STEP.Completed;
    }
}
