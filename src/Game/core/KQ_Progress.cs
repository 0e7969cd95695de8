namespace Orvane.Game;

/// <summary>A share from 0 to 1 that code reports into <see cref="KQ_Progress"/>.</summary>
public sealed class KQ_ProgressValue
{
    public float a_fValue { get; set; }
}

/// <summary>
/// What the progress bars show: the least advanced of all registered work, mapped into the range of the current phase.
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

    /// <summary>Begins a phase: the part of the bar that it fills, and the part of that which downloads fill.</summary>
    public void Init(float fMIN, float fRANGE, float fWWW_MIN, float fWWW_RANGE)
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

    /// <summary>With nothing registered, the end of the phase's range.</summary>
    public float GetValue()
    {
        m_vWWWs.RemoveAll(static vReleased => string.IsNullOrEmpty(vReleased.a_strURL));
        m_vOPs.RemoveAll(static vOperation => vOperation.IsDone);

        var fLeast = 1f;
        foreach (var vValue in m_vVALUEs)
            fLeast = MathF.Min(fLeast, vValue.a_fValue);

        foreach (var vDownload in m_vWWWs)
            fLeast = MathF.Min(fLeast, m_fWWW_MIN + m_fWWW_RANGE * vDownload.a_fProgress);

        foreach (var vOperation in m_vOPs)
            fLeast = MathF.Min(fLeast, vOperation.Progress);

        return m_fMIN + fLeast * m_fRANGE;
    }
}
