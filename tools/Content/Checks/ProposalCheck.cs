using System.Reflection;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// What costs odin or can't be taken back may lie under a hand that strikes on, so its button says by a proposal whether it comes unasked.
/// </summary>
public static class ProposalCheck
{
    private const string OdinSign = "icon_odin";

    public static IEnumerable<string> Faults(SceneObject layout) =>
        from button in layout.FindAll<Button>(alsoInactive: true)
        where button.Style != null && !button.Owner.FindAbove<Proposal>().Exists()
        let final = button.Clicked.Select(OperationOf).FirstOrDefault(operation => operation?.GetCustomAttribute<FinalAttribute>() != null)
        where final != null || ShowsOdin(button)
        select $"The button \"{button.Owner.Name}\" {(final == null ? "costs odin" : $"calls {final.Name}, which is final")}: "
            + "give it a <Proposal />, with IsRepeat=\"true\" if the player comes for it himself";

    private static MethodInfo? OperationOf(Callback callback) =>
        callback.Target?.GetType().GetMethods().FirstOrDefault(operation => operation.Name == callback.OperationName);

    /// <summary>What can be chosen, as a row, is only picked by a click. A shared price sees to its proposal by itself.</summary>
    private static bool ShowsOdin(Button button) => button.Usable && Theme.Buttons[button.Style!].Chosen == null
        && button.Owner.FindAll<Sprite>(alsoInactive: true).Any(sprite => sprite.SpriteName == OdinSign);
}
