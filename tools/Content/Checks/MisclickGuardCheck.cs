using System.Reflection;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Finds buttons that cost odin or do something final, and have no <see cref="MisclickGuard"/>. Players might click
/// them by accident.
/// </summary>
public static class MisclickGuardCheck
{
    private const string OdinSign = "icon_odin";

    public static IEnumerable<string> Faults(SceneObject layout) =>
        from button in layout.FindAll<Button>(alsoInactive: true)
        where button.Style != null && !button.Owner.FindAbove<MisclickGuard>().Exists()
        let final = button
            .Clicked.Select(OperationOf)
            .FirstOrDefault(operation => operation?.GetCustomAttribute<IrreversibleAttribute>() != null)
        where final != null || ShowsOdin(button)
        select $"The button \"{button.Owner.Name}\" "
            + $"{(final == null ? "costs odin" : $"calls {final.Name}, which is final")}: "
            + "give it a <MisclickGuard />, with IsExpected=\"true\" if players open the window themselves to use it";

    private static MethodInfo? OperationOf(Callback callback) =>
        callback.Target?.GetType().GetMethods().FirstOrDefault(operation => operation.Name == callback.OperationName);

    /// <summary>
    /// True if the button shows a price in odin. Rows and tabs are only selected by a click, and price buttons add a
    /// guard themselves.
    /// </summary>
    private static bool ShowsOdin(Button button) =>
        button.Usable
        && Theme.Buttons[button.Style!].Chosen == null
        && button.Owner.FindAll<Sprite>(alsoInactive: true).Any(sprite => sprite.SpriteName == OdinSign);
}
