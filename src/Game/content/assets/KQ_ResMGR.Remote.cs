namespace Orvane.Game;

// Downloads pictures for the town and the shop. Each picture is a small bundle, which is kept in the data folder.
public partial class KQ_ResMGR
{
    /// <summary>A download is stopped if it makes no progress for so many seconds.</summary>
    public const float m_fAliveTime = 5;

    /// <summary>What <see cref="LoadRemoteAssetFromWWW"/> does next.</summary>
    private REMOTE_ASSET_STEP m_eRemoteAssetSTEP;

    public enum REMOTE_ASSET_STEP
    {
        Download = 0,

        /// <summary>The download has failed, and the player is asked whether to retry.</summary>
        Wait = 1,
        Completed = 2,
    }

    /// <summary>
    /// Stops a request that makes no progress for some seconds. They are counted in game time, so a pause does not stop
    /// it. The caller ends this coroutine when the request is complete.
    /// </summary>
    public static IEnumerator CheckAlive(KQ_WWW vWWW)
    {
        float fProgressBefore;
        do
        {
            fProgressBefore = vWWW.a_fProgress;
            for (float fWaited = Time.Delta; fWaited < m_fAliveTime; fWaited += Time.Delta)
            {
                yield return null;
                if (vWWW.a_bERROR)
                    yield break;
            }
        } while (vWWW.a_fProgress > fProgressBefore);

        vWWW.Dispose();
    }

    /// <summary>Returns the name of a picture's file for the player's language.</summary>
    public string GetRemoteAssetName(string strName, KQ_WebDownloadType eType)
    {
        // There is only one file with texts. It contains all languages.
        if (eType == KQ_WebDownloadType.localization)
            return strName;

        return Localization.Language switch
        {
            Korean => strName,
            "中文简体" => $"{strName}_CN",
            "日本語" => $"{strName}_JP",
            _ => $"{strName}_EN",
        };
    }

    /// <summary>Loads a picture that was downloaded before.</summary>
    /// <param name="vAssets">Gets the picture. Stays as it is if the file is missing or damaged.</param>
    public IEnumerator LoadRemoteAssetFromLocal(List<EngineObject?> vAssets, KQ_WebDownData vData)
    {
        var strName = GetRemoteAssetName(vData.a_strFileName, vData.a_eType);
        if (Storage.Resolve(a_strShopBannerPath, strName) is not { } strPath)
            yield break;

        var vOpening = Bundle.OpenAsync(strPath);
        yield return vOpening;
        var vBundle = GetBundleOrWarn(vOpening, strName);
        if (vBundle != null)
            yield return LoadPicture(vBundle, strName, vAssets);
    }

    /// <summary>
    /// Downloads a picture. If that fails, asks the player whether to retry or to ignore it. Only one picture can be
    /// downloaded at a time.
    /// </summary>
    /// <param name="vAssets">Gets the picture. Stays as it is if the download has failed.</param>
    /// <param name="vWaitUI">The wait popup. It is hidden while the player is asked.</param>
    public IEnumerator LoadRemoteAssetFromWWW(List<EngineObject?> vAssets, KQ_WebDownData vData, SceneObject? vWaitUI)
    {
        string strName = GetRemoteAssetName(vData.a_strFileName, vData.a_eType);
        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Download;

        // The download changes the step when it ends. After a failure, the player's answer changes it.
        while (m_eRemoteAssetSTEP != REMOTE_ASSET_STEP.Completed)
        {
            bool isWaiting = m_eRemoteAssetSTEP == REMOTE_ASSET_STEP.Wait;
            vWaitUI.OrNull()?.SetActive(!isWaiting);
            if (isWaiting)
                yield return null;
            else
                yield return DoLoadRemoteAssetFromWWW(vAssets, $"{vData.a_strURL}/{strName}", strName);
        }

        vWaitUI.OrNull()?.SetActive(true);
    }

    /// <summary>Downloads and stores a picture. If that fails, asks the player whether to retry.</summary>
    public IEnumerator DoLoadRemoteAssetFromWWW(List<EngineObject?> vAssets, string strURL, string strName)
    {
        if (Storage.Resolve(a_strShopBannerPath, strName) is not { } strPath)
        {
            Log.Warning($"The picture \"{strName}\" is passed over: its name leads out of the banner folder.");
            m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
            yield break;
        }

        using var vRequest = new KQ_WWW(strURL);
        var vTimeout = Start(CheckAlive(vRequest));
        yield return vRequest.WaitForWWW();
        vTimeout.Stop();
        if (vRequest.a_bERROR)
        {
            Log.Warning($"The picture \"{strName}\" could not be fetched from {strURL}.");
            AskAboutFailedPicture();
            yield break;
        }

        // A reply without a picture is no failure. Nothing is shown then.
        if (vRequest.a_vAssetBundle.OrNull() is { } vBundle && vRequest.a_vBytes is { } vBytes)
        {
            yield return StorePicture(strPath, vBytes);
            yield return LoadPicture(vBundle, strName, vAssets);
        }

        m_eRemoteAssetSTEP = REMOTE_ASSET_STEP.Completed;
    }

    public void ResetRemoteAssetSTEP(REMOTE_ASSET_STEP eSTEP) => m_eRemoteAssetSTEP = eSTEP;

    /// <summary>Writes a picture into the data folder on another thread.</summary>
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

    /// <summary>Loads a picture from its bundle, and closes the bundle.</summary>
    private static IEnumerator LoadPicture(Bundle vBundle, string strName, List<EngineObject?> vPictures)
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

    /// <summary>Asks the player whether to download the picture again or to continue without it.</summary>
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
