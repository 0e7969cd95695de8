using System.Reflection;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Finds buttons that need a <see cref="MisclickGuard"/>, but have none. Players must not click a button by accident if
/// the click costs odin (a currency) or cannot be undone.
/// </summary>
public static class MisclickGuardCheck
{
    private const string OdinIcon = "icon_odin";

    public static IEnumerable<string> FindMistakes(SceneObject layout)
    {
        foreach (var button in layout.FindAll<Button>(alsoInactive: true))
        {
            // Ignore buttons without a style. They are invisible, and a click on them is harmless: it closes a popup,
            // for example.
            if (button.Style == null || button.Owner.FindAbove<MisclickGuard>().Exists())
                continue;

            string reason;
            if (FindIrreversibleOperation(button) is { } operation)
                reason = $"calls {operation.Name}, which is final";
            else if (CostsOdin(button))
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

    private static bool CostsOdin(Button button)
    {
        bool clickOnlySelects = Theme.Buttons[button.Style!].Chosen != null;
        return button.Usable
            && !clickOnlySelects
            && button.Owner.FindAll<Sprite>(alsoInactive: true).Any(sprite => sprite.SpriteName == OdinIcon);
    }
}
