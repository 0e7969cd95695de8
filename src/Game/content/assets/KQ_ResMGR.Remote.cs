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
        float fBefore;
        do
        {
            fBefore = vWWW.a_fProgress;
            for (var fWaited = Time.Delta; fWaited < m_fAliveTime; fWaited += Time.Delta)
            {
                yield return null;
                if (vWWW.a_bERROR)
                    yield break;
            }
        } while (vWWW.a_fProgress > fBefore);

        vWWW.Dispose();
    }

    /// <summary>The name of the picture's file in the player's language.</summary>
    public string GetRemoteAssetName(string strName, KQ_WebDownloadType eType) =>
        eType == KQ_WebDownloadType.localization
            ? strName
            : Localization.Language switch
            {
                Korean => strName,
                "中文简体" => $"{strName}_CN",
                "日本語" => $"{strName}_JP",
                _ => $"{strName}_EN",
            };

    public IEnumerator LoadRemoteAssetFromLocal(List<EngineObject?> vAssets, KQ_WebDownData vData)
    {
        var strName = GetRemoteAssetName(vData.a_strFileName, vData.a_eType);
        if (Storage.Resolve(a_strShopBannerPath, strName) is not { } strPath)
            yield break;

        var vOpening = Bundle.OpenAsync(strPath);
        yield return vOpening;
        if (Opened(vOpening, strName) is { } vBundle)
            yield return TakePicture(vBundle, strName, vAssets);
    }

    /// <summary>
    /// Fetches one picture, offering retry or ignore when that fails. Only one of these may run at a time.
    /// </summary>
    public IEnumerator LoadRemoteAssetFromWWW(List<EngineObject?> vAssets, KQ_WebDownData vData, SceneObject? vWaitUI)
    {
        var strName = GetRemoteAssetName(vData.a_strFileName, vData.a_eType);
        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Download;
        while (true)
        {
            vWaitUI.OrNull()?.SetActive(m_eRemoteAssetSTEP != REMOTE_ASSET_STEP.Wait);
            if (m_eRemoteAssetSTEP == REMOTE_ASSET_STEP.Completed)
                yield break;

            yield return m_eRemoteAssetSTEP == REMOTE_ASSET_STEP.Wait
                ? null
                : DoLoadRemoteAssetFromWWW(vAssets, $"{vData.a_strURL}/{strName}", strName);
        }
    }

    public IEnumerator DoLoadRemoteAssetFromWWW(List<EngineObject?> vAssets, string strURL, string strName)
    {
        if (Storage.Resolve(a_strShopBannerPath, strName) is not { } strPath)
        {
            Log.Warning($"The picture \"{strName}\" is passed over: its name leads out of the banner folder.");
            m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
            yield break;
        }

        using var vRequest = new KQ_WWW(strURL);
        var vWatchdog = Start(CheckAlive(vRequest));
        yield return vRequest.WaitForWWW();
        vWatchdog.Stop();
        if (vRequest.a_bERROR)
        {
            Log.Warning($"The picture \"{strName}\" could not be fetched from {strURL}.");
            AskAboutFailedPicture();
            yield break;
        }

        if (vRequest.a_vAssetBundle.OrNull() is { } vBundle && vRequest.a_vBytes is { } vBytes)
        {
            yield return StorePicture(strPath, vBytes);
            yield return TakePicture(vBundle, strName, vAssets);
        }

        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
    }

    public void ResetRemoteAssetSTEP(REMOTE_ASSET_STEP eSTEP) => m_eRemoteAssetSTEP = eSTEP;

    private static IEnumerator StorePicture(string strPath, byte[] vBytes)
    {
        var vStoring = Job.Run(() =>
        {
            Storage.RemoveFolderAt(strPath);
            AtomicFile.Write(strPath, vBytes);
        });
        yield return vStoring;
        if (vStoring.Error is { } vFailure)
            Log.Warning($"A picture could not be stored and will be fetched again: {vFailure.Message}");
    }

    private static IEnumerator TakePicture(Bundle vBundle, string strName, List<EngineObject?> vPictures)
    {
        try
        {
            var vLoading = vBundle.LoadAsync<EngineObject>(strName);
            yield return vLoading;
            vPictures.Add(vLoading.Value);
        }
        finally
        {
            vBundle.Unload(destroyLoaded: false);
        }
    }

    private void AskAboutFailedPicture()
    {
        if (CurrentScreen is not { } vScreen)
        {
            m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
            return;
        }

        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Wait;
        var onRetry = new Callback(this, nameof(ResetRemoteAssetSTEP), REMOTE_ASSET_STEP.Download);
        var onIgnore = new Callback(this, nameof(ResetRemoteAssetSTEP), REMOTE_ASSET_STEP.Completed);
        vScreen.AskToConfirm(
            Localization.Get("text_key_error_connect"),
            onRetry,
            "text_key_ui_popup_retry",
            "text_key_ui_ignore",
            onNo: onIgnore
        );
    }
}
