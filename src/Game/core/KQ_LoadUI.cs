namespace Orvane.Game;

/// <summary>The loading screen: a picture and a tip picked by chance, and the progress of the switch.</summary>
public class KQ_LoadUI : KQ_UIBase
{
    // The last part of a load reports nothing before the scene is there, so the bar is let run ahead.
    private const float Boost = 1.2f;

    public ProgressBar? m_vProgressBar;

    /// <summary>The percentage.</summary>
    public Label? m_vProgressNUM;

    /// <summary>The tip's picture.</summary>
    public Sprite? m_vToolTipIMG;

    /// <summary>One hidden object for each tip; the chosen one is shown.</summary>
    public SceneObject?[]? m_vToolTipOBJ;

    /// <summary>For each tip, the path of a template whose sprite names the picture's atlas.</summary>
    public string[]? m_vAtlas;

    /// <summary>For each tip, the name of its picture.</summary>
    public string[]? m_vSprite;

    private Bundle? m_vAssetBundle;

    public void ResetToolTip()
    {
        var iCount = Math.Min(m_vToolTipOBJ?.Length ?? 0, Math.Min(m_vAtlas?.Length ?? 0, m_vSprite?.Length ?? 0));
        if (iCount == 0 || !m_vToolTipIMG.Exists())
            return;

        var iTip = KQ_Util.Random(iCount);
        m_vToolTipIMG.Atlas = LoadAtlas(m_vAtlas![iTip]);
        m_vToolTipIMG.SpriteName = m_vSprite![iTip];
        m_vToolTipOBJ.ShowOnly(iTip);
    }

    /// <summary>
    /// From a bundle of this screen's own, since a switch closes the others under it; else from what is built in.
    /// </summary>
    public SpriteAtlas? LoadAtlas(string? strPath)
    {
        if (string.IsNullOrEmpty(strPath))
            return null;

        if (KQ_ResMGR.a_inst.GetBundlePath(strPath) is { } strFile)
        {
            m_vAssetBundle.OrNull()?.Unload(destroyLoaded: false);
            m_vAssetBundle = KQ_ResMGR.TryOpenBundle(strFile);
        }

        return AtlasIn(m_vAssetBundle, strPath) ?? AtlasIn(Assets.BuiltIn, strPath);
    }

    /// <summary>The screen that comes next tells of it, and knows whether it can wait.</summary>
    public override void BeginAutoUpdate(KQ_AutoExitType eType) => a_eAutoUpdate = KQ_AutoUpdateMsgType.General;

    protected override void OnCreate()
    {
        base.OnCreate();
        ProgressDisplay.Show(m_vProgressBar, m_vProgressNUM, 0);
        ResetToolTip();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vProgressBar.Exists())
            ProgressDisplay.Show(m_vProgressBar, m_vProgressNUM, KQ_Progress.a_inst.a_fValue * Boost);
    }

    protected override void OnDestroyed()
    {
        m_vAssetBundle.OrNull()?.Unload(destroyLoaded: true);
        m_vAssetBundle = null;
        base.OnDestroyed();
    }

    private static SpriteAtlas? AtlasIn(Bundle? vBundle, string strPath) =>
        ((vBundle.OrNull()?.Load<SceneObject>(strPath)).OrNull()?.Get<Sprite>()).OrNull()?.Atlas;
}
