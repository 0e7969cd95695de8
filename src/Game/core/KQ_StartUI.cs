namespace Orvane.Game;

/// <summary>
/// The first scene, and the point of every restart: it reads the configuration and opens what the patch screen needs.
/// </summary>
public class KQ_StartUI : KQ_OBJBase
{
    public const int m_iTargetFrameRate = 60;

    /// <summary>Shown when the installation lacks the patch screen; no message box exists yet to say so.</summary>
    public SceneObject? m_vBrokenInstallation;

    protected override void OnCreate()
    {
        base.OnCreate();
        Time.TargetFrameRate = m_iTargetFrameRate;
        KQ_ResMGR.a_inst.Initialize();
        KQ_ResMGR.a_inst.ClearGlobalAssetBundles();
        var vDevice = Device.Current;
        vDevice.InstallTracker.Start(vDevice.Settings.TrackingAppId, vDevice.Settings.TrackingAppKey);
        Start(LoadPatchUI());
    }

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

        // A switch that succeeds ends this routine together with its scene.
        while (vResources.a_bIsSwitching)
            yield return null;

        m_vBrokenInstallation.OrNull()?.SetActive(true);
    }
}
