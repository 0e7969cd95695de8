namespace Orvane.Game;

/// <summary>The first scene, and the point of every restart: it reads the configuration and opens what the patch screen needs.</summary>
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
        var device = Device.Current;
        device.InstallTracker.Start(device.Settings.TrackingAppId, device.Settings.TrackingAppKey);
        Start(LoadPatchUI());
    }

    private IEnumerator LoadPatchUI()
    {
        var resources = KQ_ResMGR.a_inst;
        var baseAddress = File.Exists(KQ_ResMGR.a_strBaseAssetPath) ? KQ_ResMGR.a_strBaseAssetURL : KQ_ResMGR.a_strFirstBaseAssetURL;
        using (var baseRequest = new KQ_WWW(baseAddress))
        using (var patchRequest = new KQ_WWW(KQ_ResMGR.a_strFirstPatchUIAssetURL))
        {
            Routine[] loads =
            [
                Start(resources.InitializeAssetBundle()),
                Start(resources.InitBaseAsset(baseRequest)),
                Start(resources.InitPatchUIAsset(patchRequest)),
            ];
            foreach (var load in loads)
                yield return load;
        }

        yield return Wait.EndOfFrame;
        resources.LoadScene(KQ_ResMGR.PatchScene);

        // A switch that succeeds ends this routine together with its scene.
        while (resources.a_bIsSwitching)
            yield return null;

        m_vBrokenInstallation.OrNone()?.SetActive(true);
    }
}
