namespace Orvane.Game;

/// <summary>
/// An operation of a screen that may not be built yet, so that <c>nameof</c> can't name it. Kept in a static field, it is demanded
/// by the content build as soon as the screen's class is there and not abstract.
/// </summary>
/// <param name="Step">The account step that it completes; it is not demanded before that step has its handler.</param>
public sealed record ScreenOperation(string Screen, string Name, KQ_AccountCtrl.STEP? Step = null);
