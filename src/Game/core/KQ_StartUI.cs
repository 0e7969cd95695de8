namespace Orvane.Game;

/// <summary>
/// The first scene. Every restart of the game begins here, too. It reads the configuration, loads the assets of the
/// patch screen and then opens that screen.
/// </summary>
public class KQ_StartUI : KQ_OBJBase
{
    public const int m_iTargetFrameRate = 60;

    /// <summary>
    /// Shown if the files of the patch screen are missing. A message box cannot be used here, because its files have
    /// not been loaded yet.
    /// </summary>
    public SceneObject? m_vBrokenInstallation;

    protected override void OnCreate()
    {
        base.OnCreate();
        Time.TargetFrameRate = m_iTargetFrameRate;
        KQ_ResMGR.a_inst.Initialize();
        KQ_ResMGR.a_inst.ClearGlobalAssetBundles();

        // Only a platform with install tracking has an id and a key for it.
        Device.Current.InstallTracker.Start(appId: 0, appKey: "");
        Start(LoadPatchUI());
    }

    /// <summary>
    /// Loads the asset bundles that the patch screen needs, all at the same time, and opens the screen.
    /// </summary>
    private IEnumerator LoadPatchUI()
    {
        var vResources = KQ_ResMGR.a_inst;
        var strBaseAddress = File.Exists(KQ_ResMGR.a_strBaseAssetPath)
            ? KQ_ResMGR.a_strBaseAssetURL
            : KQ_ResMGR.a_strFirstBaseAssetURL;
        using (var vBaseRequest = new KQ_WWW(strBaseAddress))
        using (var vPatchRequest = new KQ_WWW(KQ_ResMGR.a_strFirstPatchUIAssetURL))
        {
            Coroutine[] vLoads =
            [
                Start(vResources.InitializeAssetBundle()),
                Start(vResources.InitBaseAsset(vBaseRequest)),
                Start(vResources.InitPatchUIAsset(vPatchRequest)),
            ];
            foreach (var vLoad in vLoads)
                yield return vLoad;
        }

        yield return Wait.EndOfFrame;
        vResources.LoadScene(KQ_ResMGR.PatchScene);

        // If the patch screen loads, this coroutine ends here together with its scene.
        while (vResources.a_bIsSwitching)
            yield return null;

        m_vBrokenInstallation.OrNull()?.SetActive(true);
    }
}
