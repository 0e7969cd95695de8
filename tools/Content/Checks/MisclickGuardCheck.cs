using System.Reflection;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Finds buttons that players must not click by accident, but that have no <see cref="MisclickGuard"/>.
/// </summary>
public static class MisclickGuardCheck
{
    private const string OdinIcon = "icon_odin";

    public static IEnumerable<string> FindMistakes(SceneObject layout)
    {
        foreach (var button in layout.FindAll<Button>(alsoInactive: true))
        {
            // Ignore buttons without a style, because they are invisible.
            if (button.Style == null || button.Owner.FindAbove<MisclickGuard>().Exists())
                continue;

            string reason;
            if (FindIrreversibleOperation(button) is { } operation)
                reason = $"calls {operation.Name}, which is final";
            else if (ShowsOdinPrice(button))
                reason = "costs odin";
            else
                continue;

            yield return $"The button \"{button.Owner.Name}\" {reason}: give it a <MisclickGuard />";
        }
    }

    private static MethodInfo? FindIrreversibleOperation(Button button) =>
        button
            .Clicked.Select(FindOperation)
            .FirstOrDefault(operation => operation?.GetCustomAttribute<IrreversibleAttribute>() != null);

    private static MethodInfo? FindOperation(Callback callback) =>
        callback.Target?.GetType().GetMethods().FirstOrDefault(method => method.Name == callback.OperationName);

    /// <summary>Returns false for rows and tabs with a price, because a click only selects them.</summary>
    private static bool ShowsOdinPrice(Button button)
    {
        bool isOnlySelected = Theme.Buttons[button.Style!].Chosen != null;
        return button.Usable
            && !isOnlySelected
            && button.Owner.FindAll<Sprite>(alsoInactive: true).Any(sprite => sprite.SpriteName == OdinIcon);
    }
}
