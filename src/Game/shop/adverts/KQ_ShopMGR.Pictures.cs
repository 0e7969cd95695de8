namespace Orvane.Game;

// The pictures and links that the service offers for the shop and the town.
public partial class KQ_ShopMGR
{
    public List<KQ_WebDownData> a_vShopBannerData { get; private set; } = [];

    /// <summary>The advertisements that may show when the shop opens at a tab.</summary>
    public Dictionary<KQ_ShopTabType, List<KQ_WebDownData>> a_dicShopPopUpData { get; private set; } = [];

    public List<KQ_WebDownData> a_vButtonImage { get; private set; } = [];

    public List<KQ_WebDownData> a_vTownPopup { get; private set; } = [];

    public List<KQ_WebDownData> a_vTownPackage { get; private set; } = [];

    public List<KQ_WebDownData> a_vVipURL { get; private set; } = [];

    public List<KQ_WebDownData> a_vNormalURL { get; private set; } = [];

    /// <summary>Texts that are laid over the game's own. A reply without them leaves the last in place.</summary>
    public KQ_WebDownData? a_vLocalization { get; private set; }

    /// <summary>A popup's link is its package's id * 100 + its tab + 1.</summary>
    public virtual void LoadBannerData(IEnumerable<JsonNode> vRows)
    {
        var vByKind = ByKind(vRows);
        a_vShopBannerData = [.. vByKind[KQ_WebDownloadType.banner]];
        a_dicShopPopUpData = vByKind[KQ_WebDownloadType.shop_popup]
            .GroupBy(vData => (KQ_ShopTabType)(vData.a_iLinkIndex % 10 - 1))
            .ToDictionary(vTab => vTab.Key, vTab => vTab.ToList());
        foreach (var vPopup in vByKind[KQ_WebDownloadType.shop_popup])
            vPopup.a_iLinkIndex /= 100;
    }

    public virtual void LoadButtonImgData(IEnumerable<JsonNode> vRows)
    {
        var vByKind = ByKind(vRows);
        a_vButtonImage = [.. vByKind[KQ_WebDownloadType.button_img]];
        a_vTownPopup = [.. vByKind[KQ_WebDownloadType.town_popup]];
        a_vTownPackage = [.. vByKind[KQ_WebDownloadType.town_package]];
        a_vVipURL = Account.a_bVIP ? [.. vByKind[KQ_WebDownloadType.vip_url]] : [];
        a_vNormalURL = [.. vByKind[KQ_WebDownloadType.normal_url]];
        a_vLocalization = vByKind[KQ_WebDownloadType.localization].LastOrDefault() ?? a_vLocalization;
    }

    /// <summary>
    /// Fetches rows of one kind, from the stored copy unless that is missing or older; a row without a sound file is
    /// passed over. Every row is held against the version that was stored before the first of them.
    /// </summary>
    public IEnumerator LoadPictures<T>(List<KQ_WebDownData> vRows, SceneObject? vWaitUI, Action<KQ_WebDownData, T> take)
    {
        var (vResources, bRaised) = (KQ_ResMGR.a_inst, false);
        var iStored = vRows is [var vFirst, ..] ? GetWebDownVER(vFirst.a_eType) : 0;
        foreach (var vRow in vRows)
        {
            List<EngineObject?> vAssets = [];
            var strName = vResources.GetRemoteAssetName(vRow.a_strFileName, vRow.a_eType);
            if (iStored >= vRow.a_iVersion && File.Exists(Storage.Resolve(KQ_ResMGR.a_strShopBannerPath, strName)))
                yield return vResources.LoadRemoteAssetFromLocal(vAssets, vRow);

            // Also in place of a damaged copy, which would otherwise stay for good.
            if (vAssets is not [T, ..])
                yield return vResources.LoadRemoteAssetFromWWW(vAssets, vRow, vWaitUI);

            if (vAssets is not [.., T vAsset])
                continue;

            take(vRow, vAsset);
            if (iStored < vRow.a_iVersion)
            {
                SetWebDownVER(vRow.a_eType, vRow.a_iVersion);
                bRaised = true;
            }
        }

        if (bRaised)
            vResources.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
    }

    private static ILookup<KQ_WebDownloadType, KQ_WebDownData> ByKind(IEnumerable<JsonNode> vRows) =>
        vRows
            .Select(vRow =>
            {
                var vData = new KQ_WebDownData();
                vData.FromJSON(vRow);
                return vData;
            })
            .ToLookup(vData => vData.a_eType);
}

public partial class KQ_AccountCtrl
{
    /// <summary>Loads the catalogue anew, and then the shop's advertisements.</summary>
    public IEnumerator DoAPI_LOAD_BANNER(Callback? onFinish)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI;
        var vWaitUI = vScreen.OrNull()?.BeginWaitUI(m_strWaitUI);
        yield return LoadShopDataFromAPI(vWaitUI);
        yield return LoadStepFromAPI(STEP.API_LOAD_BANNER, vWaitUI);
        vScreen.OrNull()?.DestroyUI(vWaitUI);
        ExecDelegate(onFinish);
    }

    public void OnAPI_LOAD_BANNER(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).Apply(vReply => KQ_ShopMGR.a_inst.LoadBannerData(vReply.Rows("table0")));

    public IEnumerator DoAPI_LOAD_BUTTON_IMG(SceneObject? vWaitUI, Callback? onFinish)
    {
        yield return LoadStepFromAPI(STEP.API_LOAD_BUTTON_IMG, vWaitUI);
        ExecDelegate(onFinish);
    }

    /// <summary>The reply also sets the clock, at every visit to the town.</summary>
    public void OnAPI_LOAD_BUTTON_IMG(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                KQ_ShopMGR.a_inst.LoadButtonImgData(vReply.Rows("table0"));
                if (vReply.Rows("table1") is [var vClock, ..])
                    SetServerDateNow(KQ_JSONCtrl.GetDateTime(vClock, "Now"));
            });
}
