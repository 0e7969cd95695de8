namespace Orvane.Game;

/// <summary>Callbacks that run together, for a layout to fill.</summary>
[LayoutRecord]
public class KQ_DirectDelegate
{
    /// <summary>Run in order.</summary>
    public Callback?[]? m_vDelegates;

    /// <summary>Reads the list anew after every callback, so what one of them appends runs too.</summary>
    public static void RunAll(IReadOnlyList<Callback?>? vDelegates)
    {
        for (var i = 0; i < vDelegates?.Count; i++)
            vDelegates[i]?.Run();
    }

    public void ExecDelegates() => RunAll(m_vDelegates);
}
