namespace Orvane.Game;

/// <summary>
/// Lets a question, a notice or a countdown fall with what it is about. Whoever opens it names that, and whoever takes
/// it away, be it another player, a lost room or the clock, need not know of the window.
/// </summary>
public sealed class StaysOpenWhile : KQ_CompBase, ILiveView
{
    private Func<bool>? m_isTrue;
    private Action? m_onFallen;

    private bool IsGroundless => m_isTrue?.Invoke() == false;

    /// <param name="onFallen">What happens in place of closing the window as if the player had dismissed it.</param>
    public static void Set(SceneObject? vWindow, Func<bool> isTrue, Action? onFallen = null)
    {
        if (vWindow.OrNull()?.GetOrAdd<StaysOpenWhile>() is { } vGround)
            (vGround.m_isTrue, vGround.m_onFallen) = (isTrue, onFallen);
    }

    /// <summary>For a question that no reload of the account answers.</summary>
    public static void Unanswered(SceneObject? vQuestion) => Set(vQuestion, () => true);

    public void AddShownValues(ref StateHash hash) => hash.Add(IsGroundless);

    public void Redraw()
    {
        if (!IsGroundless)
            return;

        if (m_onFallen != null)
            m_onFallen();
        else
            CurrentScreen?.DestroyUI(Owner);
    }
}
