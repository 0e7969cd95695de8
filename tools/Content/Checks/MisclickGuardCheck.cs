using System.Reflection;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Finds buttons without a <see cref="MisclickGuard"/> that cost the currency odin, or do something that can't be
/// undone. Players might click them by accident.
/// </summary>
public static class MisclickGuardCheck
{
    private const string OdinIcon = "icon_odin";

    /// <summary>Returns a message for each button of a layout that needs a guard and has none.</summary>
    public static IEnumerable<string> FindMistakes(SceneObject layout)
    {
        foreach (var button in layout.FindAll<Button>(alsoInactive: true))
        {
            // Skip invisible buttons, which have no style, and buttons that have a guard.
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

    /// <summary>
    /// Returns the method that the button calls, if its effect cannot be undone. Otherwise returns null.
    /// </summary>
    private static MethodInfo? FindFinalOperation(Button button) =>
        button
            .Clicked.Select(FindOperation)
            .FirstOrDefault(operation => operation?.GetCustomAttribute<IrreversibleAttribute>() != null);

    private static MethodInfo? FindOperation(Callback callback) =>
        callback.Target?.GetType().GetMethods().FirstOrDefault(method => method.Name == callback.OperationName);

    /// <summary>
    /// Returns true if a click on the button pays odin. Rows and tabs that show a price are left out, because a click
    /// only selects them.
    /// </summary>
    private static bool ShowsOdinPrice(Button button)
    {
        bool isOnlySelected = Theme.Buttons[button.Style!].Chosen != null;
        return button.Usable
            && !isOnlySelected
            && button.Owner.FindAll<Sprite>(alsoInactive: true).Any(sprite => sprite.SpriteName == OdinIcon);
    }
}
