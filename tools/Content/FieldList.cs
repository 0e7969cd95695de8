using System.Runtime.CompilerServices;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>Tells the author of a layout what a component takes.</summary>
public static class FieldList
{
    public static bool Print(string component, TextWriter output)
    {
        RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);
        RuntimeHelpers.RunClassConstructor(typeof(DevContent).TypeHandle);
        if (LayoutTypes.Find(component, typeof(Component)) is not { } type)
        {
            output.WriteLine($"There is no component {component}");
            return false;
        }

        foreach (var field in ContentField.Of(type))
        {
            string kind = field.Type.IsGenericType ? $"{field.Type.GenericTypeArguments[0].Name}…" : field.Type.Name;
            output.WriteLine($"{field.Name, -36} {kind}{(field.Mark<NeededAttribute>() == null ? "" : ", needed")}");
        }

        return true;
    }
}
