namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>Learns who holds the territories. No guild holds one yet.</summary>
    public IEnumerator DoAPI_GUILD_LOAD_TERRITORYINFO(byte btType, Callback? onFinish) =>
        APIUpdate(STEP.API_GUILD_LOAD_TERRITORYINFO, null, m_strGameDB, m_lSerialNO, btType, onFinish);

    public void OnAPI_GUILD_LOAD_TERRITORYINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        Reply(vRESULT, bERROR).Apply(_ => ExecDelegate(vResponse));
}
