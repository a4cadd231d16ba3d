#version 440
// Strands of sound that swing slowly around one line, faster where they are loud.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;
layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float panelWidth;
    float panelHeight;
    float time;  // Seconds, from 0 to 120 and again.
    float intensity;
    float light;  // 1 in a light theme, 0 in a dark one.
};

const float turn = 6.2831853 / 120.0;  // Every strand ends a round where it began it.
const int strands = 7;

void main() {
    float x = (qt_TexCoord0.x - 0.5) * panelWidth / 400.0;
    float y = (qt_TexCoord0.y - 0.5) * panelHeight / 400.0;
    float loudness = exp(-x * x * 1.1) * (0.75 + 0.25 * sin(time * turn * 21.0 + x * 2.0));
    vec3 glow = vec3(0.0);
    vec3 ink = vec3(0.0);  // The same on a light ground.
    for (int i = 0; i < strands; i++) {
        float strand = float(i) / float(strands - 1);
        float swing = sin(x * (3.0 + strand * 2.5) + time * turn * (12.0 + float(i) * 2.0)) * 0.65 +
                      sin(x * (8.0 - strand * 3.0) - time * turn * (17.0 + float(i))) * 0.35;
        float away = abs(y - swing * loudness * (0.25 + 0.55 * strand) * 0.55);
        float strength = 0.0022 / (away + 0.0022) + 0.05 * exp(-away * 14.0) * loudness;
        vec3 tint = mix(vec3(0.31, 0.35, 0.77), vec3(0.45, 0.75, 1.0), strand);
        glow += tint * strength;
        ink += (1.0 - tint) * strength;
    }
    vec3 color = mix(glow, ink, light);
    color *= intensity * 0.42 * smoothstep(2.2, 0.2, abs(x));
    color = mix(color, 1.0 - color, light);
    fragColor = vec4(clamp(color, 0.0, 1.0), 1.0) * qt_Opacity;
}
