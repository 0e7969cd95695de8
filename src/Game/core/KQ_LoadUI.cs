namespace Orvane.Game;

/// <summary>The loading screen: a random tip with its picture, and a progress bar.</summary>
public class KQ_LoadUI : KQ_UIBase
{
    // The last part of loading a scene reports no progress, so the bar runs ahead and is full before it.
    private const float BarSpeedUp = 1.2f;

    public ProgressBar? m_vProgressBar;

    /// <summary>Shows the progress in percent.</summary>
    public Label? m_vProgressNUM;

    /// <summary>Shows the picture of the tip.</summary>
    public Sprite? m_vToolTipIMG;

    /// <summary>The texts of the tips. All are hidden at first, and one of them is shown.</summary>
    public SceneObject?[]? m_vToolTipOBJ;

    /// <summary>For each tip, the path of a template whose sprite uses the atlas with the tip's picture.</summary>
    public string[]? m_vAtlas;

    /// <summary>For each tip, the name of its picture in the atlas.</summary>
    public string[]? m_vSprite;

    private Bundle? m_vAssetBundle;

    /// <summary>Shows a random tip.</summary>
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
    /// Loads the atlas that the sprite of a template uses, from its asset bundle or the built-in assets.
    /// </summary>
    /// <remarks>
    /// The screen opens the bundle for itself, because all shared bundles are closed while another scene loads.
    /// </remarks>
    public SpriteAtlas? LoadAtlas(string? strTemplatePath)
    {
        if (string.IsNullOrEmpty(strTemplatePath))
            return null;

        if (KQ_ResMGR.a_inst.GetBundlePath(strTemplatePath) is { } strFile)
        {
            m_vAssetBundle.OrNull()?.Unload(destroyLoaded: false);
            m_vAssetBundle = KQ_ResMGR.TryOpenBundle(strFile);
        }

        return FindAtlas(m_vAssetBundle, strTemplatePath) ?? FindAtlas(Assets.BuiltIn, strTemplatePath);
    }

    /// <summary>
    /// Only remembers that the service has announced a restart. The next screen shows the message, because only that
    /// screen knows whether the restart can wait.
    /// </summary>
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
            ProgressDisplay.Show(m_vProgressBar, m_vProgressNUM, KQ_Progress.a_inst.a_fValue * BarSpeedUp);
    }

    protected override void OnDestroyed()
    {
        m_vAssetBundle.OrNull()?.Unload(destroyLoaded: true);
        m_vAssetBundle = null;
        base.OnDestroyed();
    }

    private static SpriteAtlas? FindAtlas(Bundle? vBundle, string strTemplate)
    {
        var vTemplate = vBundle.OrNull()?.Load<SceneObject>(strTemplate);
        var vSprite = vTemplate.OrNull()?.Get<Sprite>();
        return vSprite.OrNull()?.Atlas;
    }
}
