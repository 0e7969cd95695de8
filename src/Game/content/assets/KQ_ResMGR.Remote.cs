namespace Orvane.Game;

// The pictures of the town and the shop, which come from the web as small bundles and are kept in the data folder.
public partial class KQ_ResMGR
{
    /// <summary>The seconds in which a download must make some progress.</summary>
    public const float m_fAliveTime = 5;

    private REMOTE_ASSET_STEP m_eRemoteAssetSTEP;

    public enum REMOTE_ASSET_STEP
    {
        Download = 0,
        Wait = 1,
        Completed = 2,
    }

    /// <summary>Aborts a request that stands still. It counts game time, so it rests while time is stopped.</summary>
    public static IEnumerator CheckAlive(KQ_WWW vWWW)
    {
        float before;
        do
        {
            before = vWWW.a_fProgress;
            for (var waited = Time.Delta; waited < m_fAliveTime; waited += Time.Delta)
            {
                yield return null;
                if (vWWW.a_bERROR)
                    yield break;
            }
        }
        while (vWWW.a_fProgress > before);

        vWWW.Dispose();
    }

    /// <summary>The name of the picture's file in the player's language.</summary>
    public string GetRemoteAssetName(string strName, KQ_WebDownloadType eType) =>
        eType == KQ_WebDownloadType.localization ? strName : Localization.Language switch
        {
            Korean => strName,
            "中文简体" => $"{strName}_CN",
            "日本語" => $"{strName}_JP",
            _ => $"{strName}_EN",
        };

    public IEnumerator LoadRemoteAssetFromLocal(List<EngineObject?> vAssets, KQ_WebDownData vData)
    {
        var name = GetRemoteAssetName(vData.a_strFileName, vData.a_eType);
        if (Storage.Resolve(a_strShopBannerPath, name) is not { } path)
            yield break;

        var opening = Bundle.OpenAsync(path);
        yield return opening;
        if (Opened(opening, name) is { } bundle)
            yield return TakePicture(bundle, name, vAssets);
    }

    /// <summary>Fetches one picture, offering retry or ignore when that fails. Only one of these may run at a time.</summary>
    public IEnumerator LoadRemoteAssetFromWWW(List<EngineObject?> vAssets, KQ_WebDownData vData, SceneObject? vWaitUI)
    {
        var name = GetRemoteAssetName(vData.a_strFileName, vData.a_eType);
        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Download;
        while (true)
        {
            vWaitUI.OrNone()?.SetActive(m_eRemoteAssetSTEP != REMOTE_ASSET_STEP.Wait);
            if (m_eRemoteAssetSTEP == REMOTE_ASSET_STEP.Completed)
                yield break;

            yield return m_eRemoteAssetSTEP == REMOTE_ASSET_STEP.Wait
                ? null
                : DoLoadRemoteAssetFromWWW(vAssets, $"{vData.a_strURL}/{name}", name);
        }
    }

    public IEnumerator DoLoadRemoteAssetFromWWW(List<EngineObject?> vAssets, string strURL, string strName)
    {
        if (Storage.Resolve(a_strShopBannerPath, strName) is not { } path)
        {
            Log.Warning($"The picture \"{strName}\" is passed over: its name leads out of the banner folder.");
            m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
            yield break;
        }

        using var request = new KQ_WWW(strURL);
        var watchdog = Start(CheckAlive(request));
        yield return request.WaitForWWW();
        watchdog.Stop();
        if (request.a_bERROR)
        {
            AskAboutFailedPicture();
            yield break;
        }

        if (request.a_vAssetBundle.OrNone() is { } bundle && request.a_vBytes is { } bytes)
        {
            yield return StorePicture(path, bytes);
            yield return TakePicture(bundle, strName, vAssets);
        }

        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
    }

    public void ResetRemoteAssetSTEP(REMOTE_ASSET_STEP eSTEP) => m_eRemoteAssetSTEP = eSTEP;

    private static IEnumerator StorePicture(string path, byte[] bytes)
    {
        var storing = Job.Run(() =>
        {
            Storage.RemoveFolderAt(path);
            SafeFile.Write(path, bytes);
        });
        yield return storing;
        if (storing.Error is { } failure)
            Log.Warning($"A picture could not be stored and will be fetched again: {failure.Message}");
    }

    private static IEnumerator TakePicture(Bundle bundle, string name, List<EngineObject?> pictures)
    {
        try
        {
            var loading = bundle.LoadAsync<EngineObject>(name);
            yield return loading;
            pictures.Add(loading.Value);
        }
        finally
        {
            bundle.Unload(destroyLoaded: false);
        }
    }

    private void AskAboutFailedPicture()
    {
        if (Screen is not { } screen)
        {
            m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
            return;
        }

        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Wait;
        var retry = new Callback(this, nameof(ResetRemoteAssetSTEP), REMOTE_ASSET_STEP.Download);
        var ignore = new Callback(this, nameof(ResetRemoteAssetSTEP), REMOTE_ASSET_STEP.Completed);
        screen.AskToConfirm(
            Localization.Get("text_key_error_connect"), retry, "text_key_ui_popup_retry", "text_key_ui_ignore", onNo: ignore);
    }
}
