namespace Orvane.Game;

// The pictures and links that the service offers for the town.
public partial class KQ_ShopMGR
{
    public List<KQ_WebDownData> a_vButtonImage { get; private set; } = [];

    public List<KQ_WebDownData> a_vTownPopup { get; private set; } = [];

    public List<KQ_WebDownData> a_vTownPackage { get; private set; } = [];

    public List<KQ_WebDownData> a_vVipURL { get; private set; } = [];

    public List<KQ_WebDownData> a_vNormalURL { get; private set; } = [];

    /// <summary>Texts that are laid over the game's own. A reply without them leaves the last in place.</summary>
    public KQ_WebDownData? a_vLocalization { get; private set; }

    public virtual void LoadButtonImgData(IEnumerable<JsonNode> vRows)
    {
        var vByKind = vRows.Select(vRow =>
        {
            var vData = new KQ_WebDownData();
            vData.FromJSON(vRow);
            return vData;
        }).ToLookup(vData => vData.a_eType);
        a_vButtonImage = [.. vByKind[KQ_WebDownloadType.button_img]];
        a_vTownPopup = [.. vByKind[KQ_WebDownloadType.town_popup]];
        a_vTownPackage = [.. vByKind[KQ_WebDownloadType.town_package]];
        a_vVipURL = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_bVIP ? [.. vByKind[KQ_WebDownloadType.vip_url]] : [];
        a_vNormalURL = [.. vByKind[KQ_WebDownloadType.normal_url]];
        a_vLocalization = vByKind[KQ_WebDownloadType.localization].LastOrDefault() ?? a_vLocalization;
    }
}

public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_LOAD_BUTTON_IMG(SceneObject? vWaitUI, Callback? onFinish)
    {
        yield return LoadStepFromAPI(STEP.API_LOAD_BUTTON_IMG, vWaitUI);
        ExecDelegate(onFinish);
    }

    /// <summary>The reply also sets the clock, at every visit to the town.</summary>
    public void OnAPI_LOAD_BUTTON_IMG(JsonNode? vRESULT, bool bERROR, string? strERROR) => Reply(vRESULT, bERROR).Apply(vReply =>
    {
        KQ_ShopMGR.a_inst.LoadButtonImgData(vReply.Rows("table0"));
        if (vReply.Rows("table1") is [var vClock, ..])
            SetServerDateNow(KQ_JSONCtrl.GetDateTime(vClock, "Now"));
    });
}
