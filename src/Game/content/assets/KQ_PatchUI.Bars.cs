namespace Orvane.Game;

// The progress bars: one for the whole update, and one for the current file.
public partial class KQ_PatchUI
{
    /// <summary>
    /// While the content is being opened, the bar shows a little more than the known progress. Files report progress
    /// only when they are open, so the bar would be too slow.
    /// </summary>
    private const float OpeningSpeedUp = 1.2f;

    /// <summary>Progress of the whole update.</summary>
    public ProgressBar? m_vProgressBar;

    /// <summary>What the update does now.</summary>
    public Label? m_vProgressLabel;

    /// <summary>Progress of the whole update in percent.</summary>
    public Label? m_vProgressNUM;

    /// <summary>Progress of the current file.</summary>
    public ProgressBar? m_vDownloadBar;

    /// <summary>Name of the current file.</summary>
    public Label? m_vDownloadLabel;

    /// <summary>Progress of the current file in percent.</summary>
    public Label? m_vDownloadNUM;

    /// <param name="bReset">False if the bar must not go back.</param>
    public void ResetProgressValue(ProgressBar? vBar, Label? vNUM, float fValue, bool bReset)
    {
        if (vBar.Exists())
            ProgressDisplay.Show(vBar, vNUM, bReset ? fValue : MathF.Max(vBar.Value, fValue));
    }

    public void ResetProgressValue(float fValue, bool bReset) =>
        ResetProgressValue(m_vProgressBar, m_vProgressNUM, fValue, bReset);

    public void ResetDownloadValue(float fValue) =>
        ResetProgressValue(m_vDownloadBar, m_vDownloadNUM, fValue, bReset: true);

    public void EnableProgressBar(ProgressBar? vBar, bool bEnable) => vBar.OrNull()?.Owner.SetActive(bEnable);

    public void EnableProgressBar(bool bEnable) => EnableProgressBar(m_vProgressBar, bEnable);

    public void EnableDownloadBar(bool bEnable) => EnableProgressBar(m_vDownloadBar, bEnable);

    /// <summary>
    /// Updates the bars in each frame: one for the whole update, and while it is downloaded, one for the current file.
    /// </summary>
    private void ShowProgress()
    {
        if (a_eSTEP == STEP.LoadABs)
        {
            // Files report progress only when they are open, so the bar runs a little ahead of them.
            ResetProgressValue(OpeningSpeedUp * KQ_Progress.a_inst.GetValue(), bReset: true);
        }
        else if (a_eSTEP == STEP.DownloadPatch && !m_bStopped && m_vPatchFiles.Count > 0)
        {
            float fFileProgress = KQ_Progress.a_inst.GetValue();
            ResetDownloadValue(fFileProgress);

            // Without a reset, the bar never goes back, even if a file has to be downloaded again.
            ResetProgressValue(GetFinishedShare(fFileProgress), bReset: false);
        }
    }

    /// <summary>Returns which part of the update is downloaded, from 0 to 1.</summary>
    /// <param name="fFileProgress">The part of the current file that has arrived, which already counts.</param>
    private float GetFinishedShare(float fFileProgress)
    {
        int iFileCount = m_vPatchFiles.Count + m_iFilesOfEarlierStarts;
        float fMissingFiles = m_dicPatchFiles.Count - fFileProgress;
        return 1 - fMissingFiles / iFileCount;
    }
}
