layout(location = 0) in vec3 position;
layout(location = 1) in vec3 uvAndCover;
layout(location = 2) in vec4 color;

out vec2 vUv;
out vec4 vColor;

void main() {
    // Colours are multiplied by their alpha. An effect whose final alpha is 0 only adds light, so the same draw call can contain both
    // sparks and smoke.
    float alpha = color.a * (1.0 - fogAt(position).a);
    vUv = uvAndCover.xy;
    vColor = vec4(color.rgb * alpha * (1.5 - 0.5 * uvAndCover.z), alpha * uvAndCover.z);
    gl_Position = vec4(position, 1.0) * viewProjection;
}
