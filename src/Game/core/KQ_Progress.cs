namespace Orvane.Game;

/// <summary>The progress of one piece of work, from 0 to 1. See <see cref="KQ_Progress"/>.</summary>
public sealed class KQ_ProgressValue
{
    public float a_fValue { get; set; }
}

/// <summary>
/// The progress that the loading bars show. Loading has several phases, and each of them fills a part of the bar.
/// Within a phase, the bar shows the slowest of all downloads, operations and values that were added.
/// </summary>
public sealed class KQ_Progress
{
    private readonly List<KQ_ProgressValue> m_vVALUEs = [];
    private readonly List<KQ_WWW> m_vWWWs = [];
    private readonly List<IHasProgress> m_vOPs = [];
    private float m_fWWW_RANGE = 1;
    private float m_fWWW_MIN;
    private float m_fRANGE = 1;
    private float m_fMIN;

    public static KQ_Progress a_inst => Client.State<KQ_Progress>();

    public float a_fValue => GetValue();

    /// <summary>Begins a phase. By default, it fills the whole bar, and its downloads fill the whole phase.</summary>
    /// <param name="fMIN">Where the phase begins on the bar, from 0 to 1.</param>
    /// <param name="fRANGE">How much of the bar the phase fills.</param>
    /// <param name="fWWW_MIN">The progress of the phase when its downloads begin.</param>
    /// <param name="fWWW_RANGE">How much of the phase its downloads fill.</param>
    public void Init(float fMIN = 0, float fRANGE = 1, float fWWW_MIN = 0, float fWWW_RANGE = 1)
    {
        Clear();
        m_fWWW_RANGE = fWWW_MIN + fWWW_RANGE > 1 ? 1 - fWWW_MIN : fWWW_RANGE;
        m_fWWW_MIN = Math.Clamp(fWWW_MIN, 0, 1);
        m_fRANGE = fMIN + fRANGE > 1 ? 1 - fMIN : fRANGE;
        m_fMIN = Math.Clamp(fMIN, 0, 1);
    }

    public void Add(KQ_WWW? vWWW)
    {
        if (!string.IsNullOrEmpty(vWWW?.a_strURL))
            m_vWWWs.Add(vWWW);
    }

    public void Add(KQ_ProgressValue? vValue)
    {
        if (vValue != null)
            m_vVALUEs.Add(vValue);
    }

    public void Add(IHasProgress? vOperation)
    {
        if (vOperation is { IsDone: false })
            m_vOPs.Add(vOperation);
    }

    public void Clear()
    {
        m_vVALUEs.Clear();
        m_vWWWs.Clear();
        m_vOPs.Clear();
    }

    /// <summary>Returns how much of the bar is filled, from 0 to 1.</summary>
    public float GetValue()
    {
        // A download without an address has been disposed.
        m_vWWWs.RemoveAll(static vDownload => string.IsNullOrEmpty(vDownload.a_strURL));
        m_vOPs.RemoveAll(static vOperation => vOperation.IsDone);
        return m_fMIN + GetProgressOfPhase() * m_fRANGE;
    }

    /// <summary>
    /// Returns the progress of the slowest work in the current phase of loading, from 0 to 1. Without any work, the
    /// phase is complete.
    /// </summary>
    private float GetProgressOfPhase()
    {
        var fSlowest = 1f;
        foreach (var vValue in m_vVALUEs)
            fSlowest = MathF.Min(fSlowest, vValue.a_fValue);

        // A phase can also have other work than its downloads, so these fill only a part of it.
        foreach (var vDownload in m_vWWWs)
            fSlowest = MathF.Min(fSlowest, m_fWWW_MIN + m_fWWW_RANGE * vDownload.a_fProgress);

        foreach (var vOperation in m_vOPs)
            fSlowest = MathF.Min(fSlowest, vOperation.Progress);

        return fSlowest;
    }
}
