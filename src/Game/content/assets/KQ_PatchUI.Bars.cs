namespace Orvane.Game;

// The bar of the whole update and the bar of the current file.
public partial class KQ_PatchUI
{
    // Opening a bundle reports nothing before its end, so the bar is let run ahead.
    private const float BundleBoost = 1.2f;

    /// <summary>The whole update, with the name of its phase and its percentage.</summary>
    public ProgressBar? m_vProgressBar;
    public Label? m_vProgressLabel;
    public Label? m_vProgressNUM;

    /// <summary>The current file, with its name and its percentage.</summary>
    public ProgressBar? m_vDownloadBar;
    public Label? m_vDownloadLabel;
    public Label? m_vDownloadNUM;

    /// <summary>Without the reset flag the bar never goes back.</summary>
    public void ResetProgressValue(ProgressBar? vBar, Label? vNUM, float fValue, bool bReset)
    {
        if (vBar.Exists())
            ProgressDisplay.Show(vBar, vNUM, bReset ? fValue : MathF.Max(vBar.Value, fValue));
    }

    public void ResetProgressValue(float fValue, bool bReset) =>
        ResetProgressValue(m_vProgressBar, m_vProgressNUM, fValue, bReset);

    public void ResetDownloadValue(float fValue) => ResetProgressValue(m_vDownloadBar, m_vDownloadNUM, fValue, true);

    public void EnableProgressBar(ProgressBar? vBar, bool bEnable) => vBar.OrNull()?.Owner.SetActive(bEnable);

    public void EnableProgressBar(bool bEnable) => EnableProgressBar(m_vProgressBar, bEnable);

    public void EnableDownloadBar(bool bEnable) => EnableProgressBar(m_vDownloadBar, bEnable);

    private void ShowProgress()
    {
        if (a_eSTEP == STEP.LoadABs)
        {
            ResetProgressValue(BundleBoost * KQ_Progress.a_inst.GetValue(), true);
        }
        else if (a_eSTEP == STEP.DownloadPatch && !m_bStopped && m_vPatchFiles.Count > 0)
        {
            var fFile = KQ_Progress.a_inst.GetValue();
            ResetProgressValue((fFile - m_dicPatchFiles.Count) / (m_vPatchFiles.Count + storedBefore) + 1, false);
            ResetDownloadValue(fFile);
        }
    }
}
