namespace Orvane.Game;

// Pictures and links that the service offers for the shop and the town: banners, advertisements and web pages.
public partial class KQ_ShopMGR
{
    /// <summary>
    /// The link of a shop advertisement is the id of its package times 100, plus the number of the tab that shows it.
    /// </summary>
    private const int PackageFactor = 100;

    /// <summary>Banners above the cards of the shop.</summary>
    public List<KQ_WebDownData> a_vShopBannerData { get; private set; } = [];

    /// <summary>Advertisements that can appear when the shop opens at a tab.</summary>
    public Dictionary<KQ_ShopTabType, List<KQ_WebDownData>> a_dicShopPopUpData { get; private set; } = [];

    public List<KQ_WebDownData> a_vButtonImage { get; private set; } = [];

    /// <summary>Advertisements in town that lead to the item book.</summary>
    public List<KQ_WebDownData> a_vTownPopup { get; private set; } = [];

    /// <summary>Advertisements in town that lead to a package of the shop.</summary>
    public List<KQ_WebDownData> a_vTownPackage { get; private set; } = [];

    /// <summary>Web pages for VIP players. Empty for everybody else.</summary>
    public List<KQ_WebDownData> a_vVipURL { get; private set; } = [];

    /// <summary>Web pages for all players.</summary>
    public List<KQ_WebDownData> a_vNormalURL { get; private set; } = [];

    /// <summary>
    /// A file with texts that replace texts of the game, or null. It stays the same if a later reply has none.
    /// </summary>
    public KQ_WebDownData? a_vLocalization { get; private set; }

    /// <summary>Reads the banners and advertisements of the shop.</summary>
    public virtual void LoadBannerData(IEnumerable<JsonNode> vRows)
    {
        var vRowsByType = ReadByType(vRows);
        a_vShopBannerData = [.. vRowsByType[KQ_WebDownloadType.banner]];
        a_dicShopPopUpData = vRowsByType[KQ_WebDownloadType.shop_popup]
            .GroupBy(TabInLink)
            .ToDictionary(vTab => vTab.Key, vTab => vTab.ToList());

        // From here on, the link is only the id of the package.
        foreach (var vPopup in vRowsByType[KQ_WebDownloadType.shop_popup])
            vPopup.a_iLinkIndex /= PackageFactor;
    }

    /// <summary>Returns the tab that shows an advertisement. Its number has one digit, and is counted from 1.</summary>
    private static KQ_ShopTabType TabInLink(KQ_WebDownData vAdvert) => (KQ_ShopTabType)(vAdvert.a_iLinkIndex % 10 - 1);

    /// <summary>Reads the advertisements and links of the town.</summary>
    public virtual void LoadButtonImgData(IEnumerable<JsonNode> vRows)
    {
        var vRowsByType = ReadByType(vRows);
        a_vButtonImage = [.. vRowsByType[KQ_WebDownloadType.button_img]];
        a_vTownPopup = [.. vRowsByType[KQ_WebDownloadType.town_popup]];
        a_vTownPackage = [.. vRowsByType[KQ_WebDownloadType.town_package]];
        a_vVipURL = Account.a_bVIP ? [.. vRowsByType[KQ_WebDownloadType.vip_url]] : [];
        a_vNormalURL = [.. vRowsByType[KQ_WebDownloadType.normal_url]];
        a_vLocalization = vRowsByType[KQ_WebDownloadType.localization].LastOrDefault() ?? a_vLocalization;
    }

    /// <summary>
    /// Loads pictures or other files. A file that was downloaded before is downloaded again only if there is a newer
    /// version or it is damaged. Files that cannot be loaded are left out.
    /// </summary>
    /// <param name="vRows">The files to load. All must have the same type.</param>
    /// <param name="take">Gets each loaded file.</param>
    public IEnumerator LoadRemoteFiles<T>(
        List<KQ_WebDownData> vRows,
        SceneObject? vWaitUI,
        Action<KQ_WebDownData, T> take
    )
    {
        var vResources = KQ_ResMGR.a_inst;
        bool isVersionChanged = false;

        // There is one version for all files of a type. It is read only once, because the first download changes it.
        int iStoredVersion = vRows.Count > 0 ? GetWebDownVER(vRows[0].a_eType) : 0;
        foreach (var vRow in vRows)
        {
            List<EngineObject?> vAssets = [];
            string strName = vResources.GetRemoteAssetName(vRow.a_strFileName, vRow.a_eType);
            bool isCurrent = iStoredVersion >= vRow.a_iVersion;
            if (isCurrent && File.Exists(Storage.Resolve(KQ_ResMGR.a_strShopBannerPath, strName)))
                yield return vResources.LoadRemoteAssetFromLocal(vAssets, vRow);

            // The stored file may be missing or damaged.
            bool isLoadedFromDisk = vAssets is [T, ..];
            if (!isLoadedFromDisk)
                yield return vResources.LoadRemoteAssetFromWWW(vAssets, vRow, vWaitUI);

            if (vAssets is not [.., T vAsset])
                continue;

            take(vRow, vAsset);
            if (!isCurrent)
            {
                SetWebDownVER(vRow.a_eType, vRow.a_iVersion);
                isVersionChanged = true;
            }
        }

        if (isVersionChanged)
            vResources.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
    }

    private static ILookup<KQ_WebDownloadType, KQ_WebDownData> ReadByType(IEnumerable<JsonNode> vRows)
    {
        var vFiles = new List<KQ_WebDownData>();
        foreach (var vRow in vRows)
        {
            var vFile = new KQ_WebDownData();
            vFile.FromJSON(vRow);
            vFiles.Add(vFile);
        }
        return vFiles.ToLookup(vFile => vFile.a_eType);
    }
}

// The web calls that load banners, advertisements and links.
public partial class KQ_AccountCtrl
{
    /// <summary>Loads everything that the shop sells, and then its banners and advertisements.</summary>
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

    /// <summary>Loads the advertisements and links of the town.</summary>
    public IEnumerator DoAPI_LOAD_BUTTON_IMG(SceneObject? vWaitUI, Callback? onFinish)
    {
        yield return LoadStepFromAPI(STEP.API_LOAD_BUTTON_IMG, vWaitUI);
        ExecDelegate(onFinish);
    }

    /// <summary>
    /// Reads the advertisements and links of the town. The reply also contains the time, so the game's clock is
    /// corrected at each visit to the town.
    /// </summary>
    public void OnAPI_LOAD_BUTTON_IMG(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                KQ_ShopMGR.a_inst.LoadButtonImgData(vReply.Rows("table0"));
                if (vReply.Rows("table1") is [var vClock, ..])
                    SetServerDateNow(KQ_JSONCtrl.GetDateTime(vClock, "Now"));
            });
}
