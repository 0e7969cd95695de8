using System.Runtime.CompilerServices;
using Orvane.Dev;
using Orvane.Game;

namespace Orvane.Content;

public static class FieldList
{
    /// <summary>
    /// Prints all fields that a layout can set in a component. Returns false if the component does not exist.
    /// </summary>
    public static bool Print(string component, TextWriter output)
    {
        // These static constructors register the components that layouts can contain.
        RuntimeHelpers.RunClassConstructor(typeof(GameAssembly).TypeHandle);
        RuntimeHelpers.RunClassConstructor(typeof(DevContent).TypeHandle);
        if (LayoutTypes.Find(component, typeof(Component)) is not { } type)
        {
            output.WriteLine($"There is no component {component}");
            return false;
        }

        foreach (var field in ContentField.Of(type))
        {
            bool isList = field.Type.IsGenericType;
            string typeName = isList ? $"{field.Type.GenericTypeArguments[0].Name}…" : field.Type.Name;
            string needed = field.Mark<NeededAttribute>() == null ? "" : ", needed";
            output.WriteLine($"{field.Name, -36} {typeName}{needed}");
        }

        return true;
    }
}
