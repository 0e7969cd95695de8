namespace Orvane.Game;

/// <summary>
/// Closes a window when its reason is gone, for example a question about a duel when the other player has left. The
/// code that opens the window sets the condition, so the code that changes it does not need to know the window.
/// </summary>
public sealed class StaysOpenWhile : KQ_CompBase, ILiveView
{
    private Func<bool>? m_isTrue;
    private Action? m_onFalse;

    private bool MustClose => m_isTrue != null && !m_isTrue();

    /// <summary>Sets the condition under which the window stays open. It replaces an earlier one.</summary>
    /// <param name="isTrue">The condition. It is checked in every frame.</param>
    /// <param name="onFalse">Runs instead of closing the window. Otherwise the window closes without an answer.</param>
    public static void Set(SceneObject? vWindow, Func<bool> isTrue, Action? onFalse = null)
    {
        if (!vWindow.Exists())
            return;

        var vCondition = vWindow.GetOrAdd<StaysOpenWhile>();
        vCondition.m_isTrue = isTrue;
        vCondition.m_onFalse = onFalse;
    }

    public void AddShownValues(ref StateHash hash) => hash.Add(MustClose);

    /// <summary>Runs when the condition has changed.</summary>
    public void Redraw()
    {
        if (!MustClose)
            return;

        if (m_onFalse != null)
            m_onFalse();
        else
            CurrentScreen?.DestroyUI(Owner);
    }
}
