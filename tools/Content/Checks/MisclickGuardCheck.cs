using System.Reflection;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Finds buttons that cost odin or do something final, and have no <see cref="MisclickGuard"/>. Players might click
/// them by accident.
/// </summary>
public static class MisclickGuardCheck
{
    private const string OdinIcon = "icon_odin";

    /// <summary>Returns a message for each button of a layout that needs a guard and has none.</summary>
    public static IEnumerable<string> FindMistakes(SceneObject layout)
    {
        foreach (var button in layout.FindAll<Button>(alsoInactive: true))
        {
            // A button without a style is invisible.
            if (button.Style == null || button.Owner.FindAbove<MisclickGuard>().Exists())
                continue;

            string reason;
            if (FindFinalOperation(button) is { } operation)
                reason = $"calls {operation.Name}, which is final";
            else if (ShowsOdinPrice(button))
                reason = "costs odin";
            else
                continue;

            yield return $"The button \"{button.Owner.Name}\" {reason}: give it a <MisclickGuard />";
        }
    }

    /// <summary>Returns an operation that the button calls and that can't be undone, or null.</summary>
    private static MethodInfo? FindFinalOperation(Button button) =>
        button
            .Clicked.Select(FindOperation)
            .FirstOrDefault(operation => operation?.GetCustomAttribute<IrreversibleAttribute>() != null);

    private static MethodInfo? FindOperation(Callback callback) =>
        callback.Target?.GetType().GetMethods().FirstOrDefault(method => method.Name == callback.OperationName);

    /// <summary>
    /// True if the button shows a price in odin. Rows and tabs are only selected by a click, and price buttons add a
    /// guard themselves.
    /// </summary>
    private static bool ShowsOdinPrice(Button button)
    {
        bool isOnlySelected = Theme.Buttons[button.Style!].Chosen != null;
        return button.Usable
            && !isOnlySelected
            && button.Owner.FindAll<Sprite>(alsoInactive: true).Any(sprite => sprite.SpriteName == OdinIcon);
    }
}
