namespace Orvane.Game;

/// <summary>A list of callbacks that a layout fills.</summary>
[LayoutRecord]
public class KQ_DirectDelegate
{
    /// <summary>The callbacks, in the order in which they run.</summary>
    public Callback?[]? m_vDelegates;

    /// <summary>Runs all callbacks in order, including those that a callback adds to the list meanwhile.</summary>
    public static void RunAll(IReadOnlyList<Callback?>? vDelegates)
    {
        for (var i = 0; i < vDelegates?.Count; i++)
            vDelegates[i]?.Run();
    }

    public void ExecDelegates() => RunAll(m_vDelegates);
}
